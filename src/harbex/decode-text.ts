/** The text of a manifest, which hosts give in UTF-8 or in UTF-16. */
export function decodeText(bytes: Uint8Array): string {
  return new TextDecoder(isUtf16(bytes) ? 'utf-16le' : 'utf-8').decode(bytes)
}

/** Little-endian text begins with a byte order mark, or with a "<" of two bytes. */
function isUtf16(bytes: Uint8Array): boolean {
  return (bytes[0] === 0xff && bytes[1] === 0xfe) || (bytes[0] === 0x3c && bytes[1] === 0)
}
