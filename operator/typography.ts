/** A text as it stands in HTML, XML and SVG, in attributes as well. */
export const escape = (text: string) => text.replace(/[<>&"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

/** A French text whose double signs and quotation marks never stand alone on a line. */
export const typeset = (text: string) => text.replace(/ (?=[:;!?»])|(?<=«) /g, '\u00a0')
