import { VideoCollection } from './VideoCollection'

/** A season of the series that `parentId` names. One that the user does not hold has no members. */
export class Season extends VideoCollection {
  static readonly TYPE = 'SEASON'

  seasonNumber = 0
  /**
   * The season also has the episodes that the user has not bought. They come with its details; neither the platform's
   * lists nor the stored records have them.
   */
  hasAllEpisodes = false

  get type(): typeof Season.TYPE {
    return Season.TYPE
  }
}
