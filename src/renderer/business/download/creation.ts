import { SnowflakeId } from '@/harbex/SnowflakeId'
import type { ManifestObject } from '@/harbex/parser/records'
import { http } from '@/renderer/business/http/HttpClient'
import type { Video } from '@/renderer/model/contents/Video'
import { DownloadError, DownloadErrorType } from '@/renderer/model/error/DownloadError'
import { DiskService } from '@/renderer/utils/DiskService'
import { GivenUp } from '@/renderer/utils/given-up'
import type { EngineDownloads } from './engine'
import { causeOf } from './failures'

/** What every manifest ends with, unlike half of one or a web page in its place. */
const END_OF_MANIFEST = /<\/(?:\w+:)?(?:MPD|SmoothStreamingMedia)\s*>/

/** Reads the manifest and makes the engine's download of it. Nothing is on the disk yet. */
export async function createDownload(
  downloads: Pick<EngineDownloads, 'create'>,
  video: Video,
  manifestUrl: string,
  { signal, downloadFolder }: { signal?: AbortSignal; downloadFolder?: string },
): Promise<ManifestObject> {
  const url = manifestUrl.replace(/^http:/, 'https:')
  try {
    const { data } = await http.send({ url, responseType: 'text', signal })
    const text = String(data)
    if (!END_OF_MANIFEST.test(text)) throw new Error('The answer is no whole manifest')
    return await downloads.create(url, newDownloadId(video, downloadFolder), text)
  } catch (failure) {
    if (failure instanceof GivenUp) throw failure
    const message = `Failed to create download from url ${url.replace(/\?.*/s, '')} - ${causeOf(failure)}`
    throw new DownloadError({ code: DownloadErrorType.DOWNLOAD_CREATE_ERROR, message }, { cause: failure })
  }
}

/** The id is also the name of the download's folder, so no such folder may exist yet. */
function newDownloadId({ videoId }: Video, downloadFolder?: string): string {
  let id = `${videoId}_${SnowflakeId.getUUID()}`
  if (!downloadFolder) return id
  const disks = DiskService.getInstance()
  for (let counter = 1; disks.exists(`${downloadFolder}/${id}`); counter++) id = `${videoId}_${counter}`
  return id
}
