import { shallowRef } from 'vue'
import { FrenchStringTable, type TextKey } from './fr'

export type { TextKey }

const texts = shallowRef<Partial<Record<TextKey, string>>>(FrenchStringTable)

/** Gives all players of the page other texts. One that is missing shows its key. */
export function setLanguage(table: Partial<Record<TextKey, string>>): void {
  texts.value = table
}

/** The text of `key`, with each "#NAME#" in it replaced by the replacement called NAME. */
export function t(key: TextKey, replacements: Record<string, string | number> = {}): string {
  return Object.entries(replacements).reduce(
    (text, [name, value]) => text.replaceAll(`#${name}#`, String(value)),
    texts.value[key] ?? key,
  )
}

/** With its first letter in upper case; the others stay. */
export const capitalize = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)
