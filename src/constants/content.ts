export const ContentType = {
  DOWNLOAD: 'download',
  VIDEO: 'video',
} as const
export type ContentType = (typeof ContentType)[keyof typeof ContentType]

export const VideoType = {
  Episode: 'EPISODE',
  /** Every film of a pack included. */
  Movie: 'MOVIE',
} as const
export type VideoType = (typeof VideoType)[keyof typeof VideoType]

/** How the user holds a title. */
export const CommercializationUsage = {
  /** No order information: neither bought nor rented. */
  Unknwon: 'UNKNOWN',
  Sell: 'SELL',
  Rent: 'RENT',
} as const
export type CommercializationUsage = (typeof CommercializationUsage)[keyof typeof CommercializationUsage]

/** The best quality that the user's ticket allows. */
export const QUALITY = {
  SD: 'SD',
  HD: 'HD',
  UHD: '4K',
} as const
export type QUALITY = (typeof QUALITY)[keyof typeof QUALITY]

/** Age rating: forbidden under that age. */
export const CsaLevel = {
  All: 'all',
  Csa10: 'csa10',
  Csa12: 'csa12',
  Csa16: 'csa16',
  Csa18: 'csa18',
} as const
export type CsaLevel = (typeof CsaLevel)[keyof typeof CsaLevel]

const csaLevels = new Map<unknown, CsaLevel>([
  [2, CsaLevel.Csa10],
  [3, CsaLevel.Csa12],
  [4, CsaLevel.Csa16],
  [5, CsaLevel.Csa18],
])

/** Turns the platform's numeric age rating into a level; whatever is no such number is for every audience. */
export function toCsaLevel(level: unknown): CsaLevel {
  return csaLevels.get(level) ?? CsaLevel.All
}
