import { CommercializationUsage, CsaLevel } from '@/constants'
import { removeSpecialCharacters } from '@/renderer/utils/string'

/** Somebody of the cast or crew. */
export interface Person {
  firstName?: string
  lastName?: string
  /** The role played. */
  character?: string
}

/** The images that are kept on this machine, by the fields that hold them. */
export const images = ['coverData', 'bannerData'] as const
export type Image = (typeof images)[number]
export type Images = Partial<Record<Image, string>>

/** What every title has: film, episode, season, series and pack. */
export class Content {
  /** Unique within its kind; a video's is made of the ticket's and the household's. */
  id: string
  title: string
  coverUrl: string
  bannerUrl?: string
  /** The images as data URLs, once they are stored or were read; empty when there is no such image. */
  coverData?: string
  bannerData?: string

  householdId?: string
  categoryId?: string
  /** An episode's season, a pack film's pack, a season's series. */
  parentId?: string

  genres: string[] = []
  /** Families of genres; absent where the platform names none. */
  superGenres?: string[]
  productionDate: string | number = ''
  /** ISO 3166-1 alpha-3 codes. */
  productionCountries: string[] = []
  actors: Person[] = []
  directors: Person[] = []
  summary = ''
  /** Present once the detailed metadata was read. */
  synopsis = ''
  csa: CsaLevel = CsaLevel.All
  /** Minutes. */
  duration = 0

  /** The user's order of this content. */
  ticketId?: string
  /** Only of a ticket that is a gift. */
  giftId?: string
  commercializationUsage: CommercializationUsage = CommercializationUsage.Unknwon
  /** Larger is later; 0 without an order. */
  orderedDate = 0

  constructor(id: string, title?: string, coverUrl?: string) {
    this.id = id
    this.title = title ?? ''
    this.coverUrl = coverUrl ?? ''
  }

  updateOrderInfoData(
    ticketId: string | undefined,
    giftId: string | undefined,
    orderedDate: number,
    commercializationUsage: CommercializationUsage,
  ): void {
    this.ticketId = ticketId
    this.giftId = giftId
    this.orderedDate = orderedDate
    this.commercializationUsage = commercializationUsage
  }

  get isPurchased(): boolean {
    return this.commercializationUsage === CommercializationUsage.Sell
  }

  get isRent(): boolean {
    return this.commercializationUsage === CommercializationUsage.Rent
  }

  get isOrdered(): boolean {
    return this.isPurchased || this.isRent
  }

  get hasDetailedInfo(): boolean {
    return Boolean(this.synopsis)
  }

  /** The texts by which the search finds the content. Stored records can lack any of the lists. */
  get searchTags(): string[] {
    return [
      this.title,
      removeSpecialCharacters(this.title),
      ...(this.superGenres ?? []),
      ...[...(this.actors ?? []), ...(this.directors ?? [])].flatMap(personTags),
    ]
  }
}

function personTags({ firstName, lastName, character }: Person): string[] {
  const names =
    firstName && lastName ? [`${firstName} ${lastName}`, `${lastName} ${firstName}`] : [firstName || lastName]
  return [...names, character].filter((tag) => tag !== undefined && tag !== '') as string[]
}
