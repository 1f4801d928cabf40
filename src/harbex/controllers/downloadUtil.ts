import type { AdaptationSet } from '../parser/Manifest'
import type { Link } from '../storage/records'

/**
 * Every fragment of the chosen representations of one kind, in download order: the initialisation segments first, then
 * the first fragment of each representation, and so on. `folder` is the download's own folder. Throws when an address
 * would be stored outside it.
 */
export function getAllLinks(
  _folder: string,
  _chosenIds: readonly (string | number)[],
  _adaptationSets: readonly AdaptationSet[],
): Link[] {
  throw new Error('to come')
}

/** The links whose file is not among those already on disk. */
export function withoutDownloaded(links: readonly Link[], downloadedPaths: ReadonlySet<string>): Link[] {
  return links.filter((link) => !downloadedPaths.has(link.localUrl))
}
