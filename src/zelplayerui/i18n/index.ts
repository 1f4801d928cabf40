import { FrenchStringTable, type TextKey } from './fr'

export type { TextKey }

/** The text of `key`, with each "#NAME#" in it replaced by the replacement called NAME. */
export function t(key: TextKey, replacements: Record<string, string | number> = {}): string {
  return Object.entries(replacements).reduce(
    (text, [name, value]) => text.replaceAll(`#${name}#`, String(value)),
    FrenchStringTable[key] ?? key,
  )
}

/** With its first letter in upper case; the others stay. */
export const capitalize = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)
