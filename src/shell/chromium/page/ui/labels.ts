/** A label with the letter that chooses it: "&Lecteur" is "Lecteur" with the "L" marked. */
export interface Label {
  text: string
  /** Place of the marked letter in `text`; -1 without one. */
  mark: number
}

export function parseLabel(label: string): Label {
  let mark = -1
  let text = ''
  for (let at = 0; at < label.length; at++) {
    if (label[at] === '&' && at + 1 < label.length) {
      at++
      if (label[at] !== '&' && mark < 0) mark = text.length
    }
    text += label[at]
  }
  return { text, mark }
}

/** Lower case and without accents, so that "e" finds "Écran". */
export const plain = (text: string) =>
  text
    .normalize('NFD')
    .replace(/\p{Diacritic}/gu, '')
    .toLowerCase()

/** The letter that chooses an item with this label, as `plain` gives it. */
export function markedLetter(label: string): string | undefined {
  const { text, mark } = parseLabel(label)
  return mark < 0 ? undefined : plain(text.charAt(mark))
}

/**
 * The items that a typed letter means: those that mark it, or else those that begin with it. The first is the
 * next one after `current`.
 */
export function itemsForLetter<Item extends { label: string }>(
  items: readonly Item[],
  letter: string,
  current?: Item,
): Item[] {
  const typed = plain(letter)
  const start = current ? items.indexOf(current) + 1 : 0
  const inTurn = [...items.slice(start), ...items.slice(0, start)]
  const marked = inTurn.filter(({ label }) => markedLetter(label) === typed)
  return marked.length > 0
    ? marked
    : inTurn.filter(({ label }) => plain(parseLabel(label).text).startsWith(typed))
}
