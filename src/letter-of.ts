/**
 * The letter or digit of a key press, as the keyboard layout gives it. The key's place decides instead for digits,
 * which French keyboards have behind Shift, and for keys that give no Latin letter: other alphabets, and Option on
 * macOS.
 */
export function letterOf({ key, code }: Pick<KeyboardEvent, 'key' | 'code'>): string {
  const place = /^(Key|Digit)(.)$/.exec(code)
  if (place?.[1] === 'Digit' || (place && key.length === 1 && key > '~'))
    return (place[2] ?? '').toLowerCase()
  return key.length === 1 ? key.toLowerCase() : key
}
