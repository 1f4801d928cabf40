/** What the information panel tells beside the titles. Empty texts are for lines that do not show. */
import { yearOf } from '@/brisol'
import { ContributorsType } from '../../enumerations'
import { t, type TextKey } from '../../i18n'
import type { ContentData, InfoDisplay, Person } from '../../types'
import { countryName } from './country-name'

/** "Aventure, Comédie, 2019, France, 1h30mn". */
export function productionLine({
  genre,
  productionDate,
  productionCountries,
  duration,
}: ContentData): string {
  // A single genre becomes a list of one. A missing one gives `[undefined]`, which the filter
  // below takes out.
  const genres = Array.isArray(genre) ? genre.slice(0, 2) : [genre]
  const [country] = productionCountries ?? []
  const year = productionDate && yearOf(productionDate)
  // The filter also drops a duration of 0, so an unknown length never shows as "0mn".
  return [...genres, year, country && countryName(country), duration && formatLength(duration)]
    .filter(Boolean)
    .join(', ')
}

/**
 * Seconds left over are cut off, not rounded: 5430 gives 1 hour and 1830 seconds, so "1h30mn"; 59
 * gives "0mn".
 */
function formatLength(seconds: number): string {
  const hours = Math.floor(seconds / 3600)
  const minutes = String(Math.floor((seconds % 3600) / 60))
  return hours ? `${hours}h${minutes.padStart(2, '0')}mn` : `${minutes}mn`
}

/** A line for each kind of contributor: "Réalisateur : Maud Estrelin". */
export function credits({ contributors }: ContentData, display: InfoDisplay | null) {
  const { contributorOrder, contributorMaxCategory, contributorMaxPerson } = display ?? {}
  return (contributorOrder ?? Object.values(ContributorsType))
    .slice(0, contributorMaxCategory || undefined)
    .map((category) => {
      // `||` turns a limit of 0 into `undefined`, so 0 means no limit, just like a missing one.
      const people = contributors?.[category]?.slice(0, contributorMaxPerson?.[category] || undefined)
      const names = people?.map(fullName).filter(Boolean).join(', ')
      // A category without names gets an empty text and is dropped only after the cut to
      // `contributorMaxCategory`, so it uses up a place.
      return { category, text: names ? `${t(category.toUpperCase() as TextKey)} : ${names}` : '' }
    })
    .filter(({ text }) => text)
}

const fullName = ({ firstName, lastName }: Person) => [firstName, lastName].filter(Boolean).join(' ')

/**
 * An empty short summary falls back to the long one, even where the host prefers the short.
 */
export function summaryOf({ summary, shortSummary }: ContentData, display: InfoDisplay | null): string {
  return (display?.displayShortSummary && shortSummary) || summary || ''
}
