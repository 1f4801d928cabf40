import { VideoCollection } from './VideoCollection'

/** A season of the series that `parentId` names. One that the user does not hold has no members. */
export class Season extends VideoCollection {
  static readonly TYPE = 'SEASON'

  seasonNumber = 0

  get type(): typeof Season.TYPE {
    return Season.TYPE
  }
}
