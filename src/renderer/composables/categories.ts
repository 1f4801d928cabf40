/** What the screens that show titles by category have in common. */
import { i18n } from '@/i18n'
import { Category, DEFAULT_CATEGORY_ID } from '@/renderer/model/contents/Category'
import type { AnyContent } from '@/renderer/model/contents/ContentStore'

/** Holds the titles that have no category, and comes after all others. */
export const emptyCategory = new Category(DEFAULT_CATEGORY_ID, i18n.t('DEFAULT_CATEGORY_ID_TITLE'))

/** A category as a screen shows it. */
export interface FilledCategory {
  category: Category
  contents: AnyContent[]
  /** Number of titles without search and filter. */
  total: number
}

/** "(5)", or "(2/5)" when only some of them are shown. */
export function getCategoryLabelNumber({ contents: { length }, total }: FilledCategory): string {
  return length === total ? `(${total})` : `(${length}/${total})`
}

/** The `id` of a category's element, to which links lead. */
export function anchorId({ id }: Category): string {
  return `anchor-${id}`
}
