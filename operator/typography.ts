/** A French text whose double signs and quotation marks never stand alone on a line. */
export const typeset = (text: string) => text.replace(/ (?=[:;!?»])|(?<=«) /g, '\u00a0')
