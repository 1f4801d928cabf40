import { localPath, type Bases } from './addresses'

/** One fragment: where it is fetched, and where its file lies below the download's folder. */
export interface MediaUrl {
  remoteUrl: string
  localPath: string
}

/** The fragments of one representation. */
export class SegmentInformation {
  /** `paths` gives the fragments' addresses as the manifest writes them, the initialisation segment first. */
  constructor(
    readonly representationID: string,
    private readonly bases: Bases,
    readonly paths: () => Iterable<string>,
  ) {}

  /** In playback order. Made anew at each call: kept for every representation, the lists would fill the memory. */
  get mediaUrls(): MediaUrl[] {
    return Array.from(this.paths(), (path) => ({
      remoteUrl: new URL(path, this.bases.remote).href,
      localPath: localPath(path, this.bases.local),
    }))
  }
}
