/** The application speaks French whatever the system's language is: so do its order of titles and its numbers. */
const locale = 'fr'

/** Made once: a new one costs more than comparing a hundred titles. */
export const frenchOrder = new Intl.Collator(locale)

/** The ending of a counted word. */
export function plural(count: number): string {
  return count > 1 ? 's' : ''
}

export const frenchNumber = new Intl.NumberFormat(locale)
