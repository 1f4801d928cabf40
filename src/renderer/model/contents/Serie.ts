/*
 * A series as a title of the library, which holds its seasons by `id` only, in the order of their
 * adding.
 */
import { List } from '@/renderer/utils/List'
import { Content } from './Content'
import type { Season } from './Season'

export class Serie extends Content {
  static readonly TYPE = 'SERIE'

  /** The seasons' `id`s. */
  seasonList = new List<string>()

  get type(): typeof Serie.TYPE {
    return Serie.TYPE
  }

  get seasons(): string[] {
    return this.seasonList.items
  }

  get seasonCount(): number {
    return this.seasonList.size
  }

  /**
   * The season's `parentId`, by which the store finds it, is not set here.
   */
  addSeason(season: Season): void {
    this.seasonList.add(season.id)
  }

  addSeasonId(seasonId: string): void {
    this.seasonList.add(seasonId)
  }
}
