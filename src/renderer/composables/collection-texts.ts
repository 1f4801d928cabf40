/** How the screens of series and packs write what describes a title. */
import { alpha3CodeToCountry, yearOf } from '@/brisol'
import type { Content, Person } from '@/renderer/model/contents/Content'

const MAX_CONTRIBUTORS = 6

/** At most two, of the families of genres if there are any, otherwise of the genres. */
export function formatGenres({ superGenres, genres }: Content): string {
  return (superGenres ?? genres ?? [])
    .slice(0, 2)
    .map((genre) => genre.charAt(0).toUpperCase() + genre.slice(1))
    .join('/')
}

export function formatYear({ productionDate }: Content): string {
  return yearOf(String(productionDate))
}

export function formatCountries({ productionCountries }: Content): string {
  return (productionCountries ?? []).slice(0, 2).map(alpha3CodeToCountry).join('/')
}

export function formatListPerson(persons: readonly Person[] | undefined): string {
  return (persons ?? [])
    .slice(0, MAX_CONTRIBUTORS)
    .map(({ firstName, lastName }) => [firstName, lastName].filter(Boolean).join(' '))
    .join(', ')
}
