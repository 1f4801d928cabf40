import path from 'node:path'
import type { Representations } from '../api/messages'
import { inParts } from '../in-parts'
import { diskOf, placedIn } from '../storage/film-folder'
import { downloadFolderOf } from '../storage/folders'
import type {
  ChosenRepresentations,
  ContentType,
  DownloadInfo,
  Link,
  LinkSave,
  ManifestRecord,
} from '../storage/records'
import { wholeFiles } from '../storage/whole-files'
import type { KnownManifest, ManifestController } from './ManifestController'

export interface Plan {
  record: ManifestRecord
  /** Fragments from earlier runs. */
  downloaded: LinkSave[]
  missing: Link[]
}

/**
 * What a download consists of, and what of it is still to fetch. `parent` is the folder that holds the download's own
 * folder. Throws when the manifest would store something outside the download's own folder.
 */
export async function planDownload(
  manifests: ManifestController,
  { id, url, name }: KnownManifest,
  chosen: Representations,
  info: DownloadInfo | undefined,
  parent: string,
): Promise<Plan> {
  const ids: ChosenRepresentations = {
    video: union(chosen.video, info?.manifest.video),
    audio: union(chosen.audio, info?.manifest.audio),
    text: union(chosen.text, info?.manifest.text),
  }
  const files = await manifests.getLinks(id, ids, downloadFolderOf(id, parent))
  const downloaded = await wholeFiles(placedIn(parent, id, info?.downloadedFiles ?? []))
  return {
    record: { ts: Date.now(), url, name, ...ids, files, folder: parent, disk: await diskOf(parent) },
    downloaded,
    missing: await withoutDownloaded(files, downloaded),
  }
}

/** The links whose file is not on disk yet, whatever address it came from. */
export async function withoutDownloaded(
  links: readonly Link[],
  downloaded: readonly LinkSave[],
): Promise<Link[]> {
  const paths = new Set<string>()
  for await (const part of inParts(downloaded)) {
    for (const { localUrl } of part) paths.add(path.normalize(localUrl))
  }
  const missing: Link[] = []
  for await (const part of inParts(links)) {
    missing.push(...part.filter(({ localUrl }) => !paths.has(localUrl)))
  }
  return missing
}

/** The ids asked for, then those chosen before. */
function union(
  asked: Representations[ContentType],
  recorded: readonly (string | number)[] = [],
): (string | number)[] {
  const ids = [...[asked ?? []].flat(), ...recorded]
  return [...new Map(ids.map((id) => [String(id), id])).values()]
}
