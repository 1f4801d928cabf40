import type { AdaptationSetNode, RepresentationNode } from './nodes'

/**
 * The representations of one kind that were chosen by their ids, which may come as numbers. Periods can name their
 * tracks differently: one that lacks a chosen id gives the track that is most like it.
 */
export function getChosenRepresentations(
  ids: readonly (string | number)[],
  adaptationSets: readonly AdaptationSetNode[],
): RepresentationNode[] {
  const all = adaptationSets.flatMap((set) => set.representationColl)
  const wanted = new Set(ids.map(String))
  const firstOfEach = all.filter((track) => wanted.delete(idOf(track)))
  const periods = new Set(all.map(({ period }) => period))
  const chosen = new Set<RepresentationNode>()
  for (const period of periods) {
    const own = all.filter((track) => track.period === period)
    for (const track of firstOfEach.flatMap((first) => continuationOf(first, own))) chosen.add(track)
  }
  return all.filter((track) => chosen.has(track))
}

const idOf = ({ segmentInformation }: RepresentationNode) => segmentInformation.representationID

/**
 * In another period a track in another codec is none for a machine that can't decode that, whatever its id. In the
 * track's own period the player chooses among all that share its id.
 */
function continuationOf(track: RepresentationNode, own: readonly RepresentationNode[]): RepresentationNode[] {
  const inFormat = own.includes(track) ? own : own.filter((other) => formatOf(other) === formatOf(track))
  const candidates = inFormat.length > 0 ? inFormat : own
  const namesakes = candidates.filter((other) => idOf(other) === idOf(track))
  return namesakes.length > 0 ? namesakes : [mostLike(track, candidates)]
}

/** The codec without its profile and level, and what a player must know besides. */
function formatOf({ record: { contentType = '', essentialProperties = [] } }: RepresentationNode): string {
  return [contentType.replace(/(\.[^"]*)?"$/, ''), ...essentialProperties].join()
}

/** In the same language, if there is one, and of the nearest bandwidth. */
function mostLike(track: RepresentationNode, own: readonly RepresentationNode[]): RepresentationNode {
  const inLanguage = own.filter(({ record }) => record.lang === track.record.lang)
  const distance = ({ bandwidth }: RepresentationNode) => Math.abs(bandwidth - track.bandwidth)
  return (inLanguage.length > 0 ? inLanguage : own).reduce((best, other) =>
    distance(other) < distance(best) ? other : best,
  )
}
