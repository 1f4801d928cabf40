import path from 'node:path'
import { inParts } from '../in-parts'
import { LibraryFailure } from '../LibraryFailure'
import type { ManifestObject } from '../parser/records'
import type { ManifestAnswers, ManifestSource } from '../reader/answers'
import { SnowflakeId } from '../SnowflakeId'
import { exists, saveFile } from '../storage/files'
import { inFilmFolder, makeFilmFolder } from '../storage/film-folder'
import { localManifestOf, settingsFolderOf } from '../storage/folders'
import type { ChosenRepresentations, Link, ManifestRecord } from '../storage/records'
import { replaceFile } from '../storage/replace-file'
import { toStoredPath } from '../stored-path'
import { translationErrors } from '../translation'

/** The manifest of a download that this process knows. */
export interface KnownManifest extends ManifestSource {
  /** The file name under which it is stored and served. */
  name: string
  info: ManifestObject
}

/** Keeps the manifests of the downloads that this process knows, and writes each download's manifest files. */
export class ManifestController {
  private readonly manifests = new Map<string, KnownManifest>()

  constructor(private readonly reader: ManifestAnswers) {}

  /** Rejects with what is wrong with the text or the address. Without an id the download gets a new one. */
  async readManifest(text: string, url: string, id = SnowflakeId.getUUID()): Promise<KnownManifest> {
    const name = toStoredPath(new URL(url).pathname.split('/').at(-1) ?? '') || 'manifest'
    return { id, url, text, name, info: await this.reader.info({ id, url, text }) }
  }

  cacheManifest(manifest: KnownManifest): void {
    this.manifests.set(manifest.id, manifest)
  }

  getManifestById(id: string): KnownManifest | undefined {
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
    if (await exists(path.join(folder, manifest.name))) return
    await saveFile(folder, manifest.name, manifest.text)
  }

  /** The manifest that the player gets, with only the chosen representations. */
  async makeLocalManifest(id: string, { video, audio, text }: ChosenRepresentations): Promise<string> {
    // Pass no more than these lists: the caller's whole `ManifestRecord` would be copied to the reader's thread.
    return this.reader.localManifest(this.requireManifest(id), { video, audio, text })
  }

  /** Saves the player's manifest, and a copy beside the fragments: where that is, the film is. */
  async saveManifestWithChosenRepresentations(id: string, film: ManifestRecord): Promise<void> {
    const local = await this.makeLocalManifest(id, film)
    await replaceFile(localManifestOf(id), local)
    await makeFilmFolder(id, film, film.folder)
    await inFilmFolder(id, film, film.folder, (held) => replaceFile(path.join(held, film.name), local))
  }

  /** Every fragment of the chosen representations. Rejects when they are no whole film that fits into `folder`. */
  async getLinks(id: string, chosen: ChosenRepresentations, folder: string): Promise<Link[]> {
    const manifest = this.requireManifest(id)
    try {
      const lists = await this.reader.links(manifest, chosen, folder)
      const links: Link[] = []
      for await (const [list = ''] of inParts(lists, 1)) links.push(...(JSON.parse(list) as Link[]))
      return links
    } catch (cause) {
      throw new LibraryFailure(translationErrors.manifests.LOADING_FAILED, manifest.url, cause)
    }
  }

  private requireManifest(id: string): KnownManifest {
    const manifest = this.manifests.get(id)
    if (!manifest) throw new LibraryFailure(translationErrors.manifests.NOT_FOUND, id)
    return manifest
  }
}
