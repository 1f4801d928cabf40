import { ContentFilterType } from '@/constants'
import { i18n } from '@/i18n'

/** A text of spaces is not empty. */
export function isEmptyStr(value: string | null | undefined): value is '' | null | undefined {
  return value === undefined || value === null || value === ''
}

/** Takes the accents off: "Été à Noël" becomes "Ete a Noel". */
export function removeSpecialCharacters(text: string): string {
  return text.normalize('NFD').replace(/[\u0300-\u036f]/g, '')
}

/** The name of an active filter; none for those that keep everything. */
export function getFilterLabel(filter: ContentFilterType): string {
  switch (filter) {
    case ContentFilterType.DIGITAL_COPY:
      return i18n.t('MENU_FILTER_BY_DIGITAL_COPY')
    case ContentFilterType.RENT:
      return i18n.t('MENU_FILTER_BY_RENT')
    case ContentFilterType.SELL:
      return i18n.t('MENU_FILTER_BY_SELL')
    default:
      return ''
  }
}
