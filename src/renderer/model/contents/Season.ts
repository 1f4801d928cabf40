import { VideoCollection } from './VideoCollection'

/** A season of the series that `parentId` names. One that the user does not hold has no members. */
export class Season extends VideoCollection {
  static readonly TYPE = 'SEASON'

  seasonNumber = 0
  /**
   * The episodes that the user has not bought are there, too. They come with the season's details, and neither a list of
   * the platform nor a record has them.
   */
  hasAllEpisodes = false

  get type(): typeof Season.TYPE {
    return Season.TYPE
  }
}
