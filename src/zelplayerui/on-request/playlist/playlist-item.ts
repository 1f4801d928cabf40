import type { ContentData, PlaylistItem } from '../../types'

/** A wide picture if the card is wide and there is one. */
export function coverOf({ covers = [] }: ContentData, isPortrait: boolean): string {
  const ofFormat = (wanted: string) => covers.find(({ format }) => format === wanted)
  return ((!isPortrait && ofFormat('BANNER_1')) || ofFormat('COVER'))?.url ?? ''
}

/** In percent. */
export function watchedShare({ content: { duration }, startTime }: PlaylistItem): number {
  return duration && startTime ? Math.min(100, (100 * startTime) / (60 * duration)) : 0
}
