import { List } from '@/renderer/utils/List'

/** The category of titles that have none. */
export const DEFAULT_CATEGORY_ID = 'DEFAULT_CATEGORY_ID'

/** A section of the user's library. */
export class Category {
  /** What the platform highlights in it: `videoId`s and `id`s, in its order. */
  highlightList = new List<string>()
  /** The number of articles that the platform announces. */
  contentNumber?: number
  /** The genre families that its screen offers as filters. */
  superGenres?: string[]

  constructor(
    public id: string,
    public title: string,
  ) {}

  get highlights(): string[] {
    return this.highlightList.items
  }

  addHighlight(id: string): void {
    this.highlightList.add(id)
  }
}
