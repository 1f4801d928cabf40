import type { ContentDataStore } from '../player/ContentDataStore'

/** The address of a wide picture of what plays, or else of a tall one; a channel's logo stands in for both. */
export function coverOf({ content, currentChannel }: ContentDataStore, isLive: boolean): string {
  const covers = (isLive ? currentChannel?.currentProgram : content)?.covers ?? []
  const ofFormat = (...formats: string[]) => covers.find(({ format }) => formats.includes(format))
  const cover = ofFormat('BANNER_1', 'RATIO_16_9') ?? ofFormat('COVER', 'RATIO_4_3')
  return cover?.url || (isLive && currentChannel?.logos?.square) || ''
}
