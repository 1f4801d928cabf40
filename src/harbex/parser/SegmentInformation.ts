import { localPath, type Bases } from './addresses'

/** One file of a representation, as its manifest describes it. */
export interface Fragment {
  /** As the manifest writes it; the empty address stands for the `BaseURL` itself. */
  address: string
  /** Seconds from the period's start to which the film is there with it: 0 for an initialisation segment. */
  end: number
  /** Whether the player reads only later bytes of the file there. The beginning can have another address. */
  isRest?: boolean
}

/** One fragment: where it is fetched, and where its file lies below the download's folder. */
export interface MediaUrl extends Pick<Fragment, 'isRest'> {
  remoteUrl: string
  localPath: string
}

/** The fragments of one representation. */
export class SegmentInformation {
  /**
   * `fragments` gives them in playback order, the initialisation segment first. `mismatch` tells why a player would ask
   * for other files, if it would.
   */
  constructor(
    readonly representationID: string,
    private readonly bases: Bases,
    readonly fragments: () => Iterable<Fragment>,
    readonly mismatch?: string,
  ) {}

  /** In playback order. Made anew at each call: kept for every representation, the lists would fill the memory. */
  get mediaUrls(): MediaUrl[] {
    return Array.from(this.fragments(), ({ address, isRest }) => ({
      remoteUrl: new URL(address, this.bases.remote).href,
      localPath: localPath(address, this.bases.local),
      isRest,
    }))
  }
}
