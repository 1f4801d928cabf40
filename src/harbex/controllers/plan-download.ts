import type { Representations } from '../api/messages'
import type { Manifest } from '../parser/Manifest'
import type {
  ChosenRepresentations,
  ContentType,
  DownloadInfo,
  Link,
  LinkSave,
  ManifestRecord,
} from '../storage/records'
import { wholeFiles } from '../storage/whole-files'
import { getAllLinks, withoutDownloaded, withoutRepeats } from './downloadUtil'

export interface Plan {
  record: ManifestRecord
  /** Of earlier runs. */
  downloaded: LinkSave[]
  missing: Link[]
}

/**
 * What a download consists of, and what of it is still to fetch. `parent` is the folder that holds the download's own.
 * Throws when the manifest would store something outside that one.
 */
export async function planDownload(
  manifest: Manifest,
  chosen: Representations,
  info: DownloadInfo | undefined,
  { parent, folder }: { parent: string; folder: string },
): Promise<Plan> {
  const ids: ChosenRepresentations = {
    video: union(chosen.video, info?.manifest.video),
    audio: union(chosen.audio, info?.manifest.audio),
    text: union(chosen.text, info?.manifest.text),
  }
  const files = withoutRepeats([
    ...getAllLinks(folder, ids.video, manifest.getVideoRepresentations()),
    ...getAllLinks(folder, ids.audio, manifest.getAudioRepresentations()),
    ...getAllLinks(folder, ids.text, manifest.getTextRepresentations()),
  ])
  const downloaded = await wholeFiles(info?.downloadedFiles ?? [])
  return {
    record: {
      ts: Date.now(),
      url: manifest.getManifestUrl(),
      name: manifest.getManifestName(),
      ...ids,
      files,
      folder: parent,
    },
    downloaded,
    missing: withoutDownloaded(files, downloaded),
  }
}

/** The ids asked for, then those chosen before. */
function union(
  asked: Representations[ContentType],
  recorded: readonly (string | number)[] = [],
): (string | number)[] {
  const ids = [...[asked ?? []].flat(), ...recorded]
  return [...new Map(ids.map((id) => [String(id), id])).values()]
}
