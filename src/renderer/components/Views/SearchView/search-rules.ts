/** Which titles a search finds, and which it proposes while the user types. */
import type { AnyContent } from '@/renderer/model/contents/ContentStore'
import { titleOrder } from '@/renderer/utils/locale'
import { removeSpecialCharacters } from '@/renderer/utils/string'

/** A title with the text that searches look through, which is made at the first search and kept. */
export interface Searchable {
  content: AnyContent
  tags: () => string
}

/** Joins the tags with line breaks, which no search text contains: a text is found within one tag only. */
export function searchable(content: AnyContent): Searchable {
  let tags: string | undefined
  return { content, tags: () => (tags ??= content.searchTags.join('\n').toLowerCase()) }
}

/** The titles that contain the text, in the order given; all of them without a text. */
export function searchContents(titles: readonly Searchable[], pattern: string): AnyContent[] {
  const text = pattern.trimEnd().toLowerCase()
  const found = text ? titles.filter(({ tags }) => tags().includes(text)) : titles
  return found.map(({ content }) => content)
}

export interface Suggestion {
  title: string
  /** Without accents and capitals. */
  plain: string
}

function plain(text: string): string {
  return removeSpecialCharacters(text).toLowerCase()
}

/** In alphabetical order. */
export function suggestionsOf(contents: readonly AnyContent[]): Suggestion[] {
  return contents
    .map(({ title }) => title)
    .sort(titleOrder.compare)
    .map((title) => ({ title, plain: plain(title) }))
}

export function filterResults(suggestions: readonly Suggestion[], pattern: string): string[] {
  const text = plain(pattern)
  return suggestions.filter((suggestion) => suggestion.plain.includes(text)).map(({ title }) => title)
}
