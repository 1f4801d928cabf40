import path from 'node:path'
import type { RepresentationNode } from '../parser/nodes'
import type { Link } from '../storage/records'

/**
 * Every fragment of these representations of one kind, in download order: period by period the initialisation segments
 * first, then the first fragment of each representation, and so on, so that playback can begin before the download
 * ends. `folder` is the download's own folder. Throws when an address would be stored outside it.
 */
export function getAllLinks(folder: string, representations: readonly RepresentationNode[]): Link[] {
  const periods = new Set(representations.map(({ period }) => period))
  return [...periods].flatMap((period) =>
    representations
      .filter((representation) => representation.period === period)
      .flatMap((representation) => linksOf(folder, representation))
      .sort((a, b) => a.index - b.index),
  )
}

function linksOf(folder: string, { contentType, bandwidth, segmentInformation }: RepresentationNode): Link[] {
  return segmentInformation.mediaUrls.map(({ remoteUrl, localPath }, index) => ({
    id: segmentInformation.representationID,
    bandwidth,
    contentType,
    remoteUrl,
    localUrl: pathInside(folder, localPath),
    index,
  }))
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
