/** Writes the few ASN.1 values (DER) that a certificate consists of. */
type Der = Buffer

function value(tag: number, ...content: Uint8Array[]): Der {
  const body = Buffer.concat(content)
  const { length } = body
  const size = length < 0x80 ? [length] : length < 0x100 ? [0x81, length] : [0x82, length >> 8, length & 0xff]
  return Buffer.concat([Buffer.from([tag, ...size]), body])
}

export const sequence = (...items: Der[]) => value(0x30, ...items)
export const set = (...items: Der[]) => value(0x31, ...items)
export const octets = (bytes: Uint8Array) => value(0x04, bytes)
export const bits = (bytes: Uint8Array, unused = 0) => value(0x03, Buffer.from([unused]), bytes)
export const utf8 = (text: string) => value(0x0c, Buffer.from(text))
/** A positive number, big end first; its first byte must be below 0x80 and not 0. */
export const integer = (bytes: Uint8Array) => value(0x02, bytes)
export const yes = () => value(0x01, Buffer.from([0xff]))
/** `[number]` with the items inside, or with a plain value in place of them. */
export const tagged = (number: number, ...items: Der[]) => value(0xa0 + number, ...items)
export const taggedValue = (number: number, bytes: Uint8Array) => value(0x80 + number, bytes)

export function identifier(dotted: string): Der {
  const [first = 0, second = 0, ...rest] = dotted.split('.').map(Number)
  const content = rest.flatMap((part) => {
    const septets = [part & 0x7f]
    for (let left = part >> 7; left > 0; left >>= 7) septets.unshift((left & 0x7f) | 0x80)
    return septets
  })
  return value(0x06, Buffer.from([first * 40 + second, ...content]))
}

/** A time before the year 2050, to the second. */
export function time(date: Date): Der {
  return value(0x17, Buffer.from(date.toISOString().replace(/^..|\.\d+|[-:T]/g, '')))
}
