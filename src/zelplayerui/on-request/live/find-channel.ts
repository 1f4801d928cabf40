import type { ChannelData } from '../../types'

/** The place of the channel with this number or, if there is none, with the nearest lower one; -1 below all of them. */
export function findChannel(channels: readonly ChannelData[], typed: number): number {
  let found = -1
  channels.forEach(({ zappingNumber = Infinity }, place) => {
    const best = channels[found]?.zappingNumber ?? -Infinity
    if (zappingNumber <= typed && zappingNumber > best) found = place
  })
  return found
}

/** "12 - Grand Angle". */
export const labelOf = ({ zappingNumber, name }: ChannelData) =>
  [zappingNumber, name].filter((part) => part !== undefined).join(' - ')
