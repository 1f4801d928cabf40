/** The order in which lists of contents are shown. */
export const ContentSortType = {
  /** By order time, most recent first. */
  DEFAULT: 'default',
  /** By download start, most recent first. */
  DOWNLOAD_DATE: 'download_date',
  /** By licence expiry, latest first. */
  EXPIRATION_DATE: 'expiration_date',
  ALPHA: 'alpha',
  /** The same order as `DEFAULT`. */
  CREATION_DATE: 'creation_date',
} as const
export type ContentSortType = (typeof ContentSortType)[keyof typeof ContentSortType]

/** Which contents of a list are shown. */
export const ContentFilterType = {
  ALL: 'all',
  SELL: 'sell',
  RENT: 'rent',
  DIGITAL_COPY: 'digital_copy',
  /** Keeps every content. */
  SEASON: 'season',
} as const
export type ContentFilterType = (typeof ContentFilterType)[keyof typeof ContentFilterType]
