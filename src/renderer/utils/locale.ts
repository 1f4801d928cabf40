/**
 * How the user orders titles and writes numbers. Both are made once: a new one costs more than comparing a hundred
 * titles.
 */
export let titleOrder: Intl.Collator
export let numberFormat: Intl.NumberFormat

/** Without a locale of the user's own, that of the application's texts. */
export function useLocale(locale = 'fr'): void {
  titleOrder = new Intl.Collator(locale)
  numberFormat = new Intl.NumberFormat(locale)
}

useLocale()
