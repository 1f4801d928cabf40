import path from 'node:path'
import { isChosen } from '../parser/local-manifest'
import type { AdaptationSetNode } from '../parser/nodes'
import type { Link } from '../storage/records'

/**
 * Every fragment of the chosen representations of one kind, in download order: the initialisation segments first, then
 * the first fragment of each representation, and so on, so that playback can begin before the download ends. `folder`
 * is the download's own folder. Throws when an address would be stored outside it.
 */
export function getAllLinks(
  folder: string,
  chosenIds: readonly (string | number)[],
  adaptationSets: readonly AdaptationSetNode[],
): Link[] {
  return adaptationSets
    .flatMap((set) => set.representationColl)
    .filter(({ segmentInformation }) => isChosen(chosenIds, segmentInformation.representationID))
    .flatMap(({ contentType, bandwidth, segmentInformation }) =>
      segmentInformation.mediaUrls.map(({ remoteUrl, localPath }, index) => ({
        id: segmentInformation.representationID,
        bandwidth,
        contentType,
        remoteUrl,
        localUrl: pathInside(folder, localPath),
        index,
      })),
    )
    .sort((a, b) => a.index - b.index)
}

/** Drops repeated links: periods, or picture and sound, can share a file, which two transfers must not write. */
export function withoutRepeats(links: readonly Link[]): Link[] {
  const files = new Set<string>()
  return links.filter(({ localUrl }) => !files.has(localUrl) && files.add(localUrl))
}

function pathInside(folder: string, localPath: string): string {
  const file = path.join(folder, localPath)
  if (!file.startsWith(path.join(folder, path.sep)) || file.includes('\0')) {
    throw new Error(`The manifest names a file outside the download's folder: ${localPath}`)
  }
  return file
}
