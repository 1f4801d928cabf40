import type { ManifestObject } from './records'

export interface AdaptationSet {
  representationColl: readonly unknown[]
}

/** The manifest of one download, as a tree of nodes. */
export class Manifest {
  readonly id: string

  /** Without an id it takes a new one. Throws what the parser finds wrong. */
  constructor(_text: string, _url: string, id?: string) {
    this.id = id ?? ''
    throw new Error('to come')
  }

  /** Fetches the manifest from its address. */
  static async load(_url: string, _id?: string): Promise<Manifest> {
    throw new Error('to come')
  }

  getManifestUrl(): string {
    throw new Error('to come')
  }
  /** The file name under which the manifest is stored and served. */
  getManifestName(): string {
    throw new Error('to come')
  }
  getVideoRepresentations(): AdaptationSet[] {
    throw new Error('to come')
  }
  getAudioRepresentations(): AdaptationSet[] {
    throw new Error('to come')
  }
  getTextRepresentations(): AdaptationSet[] {
    throw new Error('to come')
  }
  getJsonInfo(): ManifestObject {
    throw new Error('to come')
  }
}
