import { VideoCollection } from './VideoCollection'

/** Films that are sold together. */
export class Pack extends VideoCollection {
  static readonly TYPE = 'PACK'

  get type(): typeof Pack.TYPE {
    return Pack.TYPE
  }
}
