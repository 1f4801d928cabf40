import { access } from 'node:fs/promises'
import path from 'node:path'
import { LibraryFailure } from '../LibraryFailure'
import { parseManifestWithChoosenRepresentations } from '../parser/local-manifest'
import type { Manifest } from '../parser/Manifest'
import { saveFile } from '../storage/files'
import { settingsFolderOf } from '../storage/folders'
import type { ChosenRepresentations } from '../storage/records'
import { translationErrors } from '../translation'

/** Keeps the manifests of the downloads that this process knows, and writes each download's two manifest files. */
export class ManifestController {
  private readonly manifests = new Map<string, Manifest>()

  cacheManifest(manifest: Manifest): void {
    this.manifests.set(manifest.id, manifest)
  }

  getManifestById(id: string): Manifest | undefined {
    return this.manifests.get(id)
  }

  removeFromCache(ids: string | string[]): void {
    for (const id of [ids].flat()) this.manifests.delete(id)
  }

  removeFromCacheAll(): void {
    this.manifests.clear()
  }

  /** Saves the manifest as first downloaded in the download's settings folder, unless it is there. */
  async saveOriginalManifestOnceOnly(id: string): Promise<void> {
    const manifest = this.requireManifest(id)
    const folder = settingsFolderOf(id)
    const name = manifest.getManifestName()
    const exists = await access(path.join(folder, name)).then(
      () => true,
      () => false,
    )
    if (!exists) await saveFile(folder, name, manifest.text)
  }

  /** Saves the manifest that the player reads, with only the chosen representations, in the download's own folder. */
  async saveManifestWithChosenRepresentations(
    id: string,
    chosen: ChosenRepresentations,
    folder: string,
  ): Promise<void> {
    const manifest = this.requireManifest(id)
    const text = parseManifestWithChoosenRepresentations(manifest, chosen)
    await saveFile(folder, manifest.getManifestName(), text)
  }

  private requireManifest(id: string): Manifest {
    const manifest = this.manifests.get(id)
    if (!manifest) throw new LibraryFailure(translationErrors.manifests.NOT_FOUND, id)
    return manifest
  }
}
