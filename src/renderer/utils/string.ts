/** A text of spaces is not empty. */
export function isEmptyStr(value: string | null | undefined): value is '' | null | undefined {
  return value === undefined || value === null || value === ''
}

/** Takes the accents off: "Été à Noël" becomes "Ete a Noel". */
export function removeSpecialCharacters(text: string): string {
  return text.normalize('NFD').replace(/[\u0300-\u036f]/g, '')
}
