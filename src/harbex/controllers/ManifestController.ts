import type { Manifest } from '../parser/Manifest'
import type { ChosenRepresentations } from '../storage/records'

/** Keeps the manifests of the downloads that this process knows, and writes each download's two manifest files. */
export class ManifestController {
  readonly #manifests = new Map<string, Manifest>()

  cacheManifest(manifest: Manifest): void {
    this.#manifests.set(manifest.id, manifest)
  }

  getManifestById(id: string): Manifest | undefined {
    return this.#manifests.get(id)
  }

  removeFromCache(ids: string | string[]): void {
    for (const id of [ids].flat()) this.#manifests.delete(id)
  }

  removeFromCacheAll(): void {
    this.#manifests.clear()
  }

  /** Saves the manifest as first downloaded in the download's settings folder, unless it is there. */
  async saveOriginalManifestOnceOnly(_id: string): Promise<void> {
    throw new Error('to come')
  }

  /** Saves the manifest that the player reads, with only the chosen representations, in the download's own folder. */
  async saveManifestWithChosenRepresentations(
    _id: string,
    _chosen: ChosenRepresentations,
    _folder: string,
  ): Promise<void> {
    throw new Error('to come')
  }
}
