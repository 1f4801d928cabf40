/** Which fragments come first, and how many at once. */
import { appSettings } from '../appSettings'

/**
 * Fragments in flight for a title of `total` fragments. Short titles get few, so that they do not starve the other
 * download.
 */
export function fragmentsInFlight(total: number): number {
  const rules = appSettings.getSettings().downloadingThreadsRules.items
  const rule = rules.find(({ max }) => total <= max) ?? rules.at(-1)
  return (rule?.files ?? 2) - 1
}

/**
 * One list of all kinds, in which sound and subtitles keep level with the picture: the title can be played from its
 * beginning long before it is whole.
 */
export function interleave<Link>(
  video: readonly Link[],
  audio: readonly Link[],
  text: readonly Link[],
): Link[] {
  const queue: Link[] = []
  const [pictures, sounds, texts] = [taker(video, queue), taker(audio, queue), taker(text, queue)]
  /** How many links of a kind go with the next one of video. */
  const share = (left: number) =>
    pictures.left() === 0 ? 1 : Math.max(1, Math.round(left / pictures.left()))
  while (pictures.left() + sounds.left() + texts.left() > 0) {
    const [textShare, soundShare] = [share(texts.left()), share(sounds.left())]
    texts.take(textShare)
    sounds.take(soundShare)
    pictures.take(1)
  }
  return queue
}

function taker<Link>(links: readonly Link[], queue: Link[]) {
  let next = 0
  return {
    left: () => links.length - next,
    take(count: number): void {
      for (const end = Math.min(next + count, links.length); next < end; next++)
        queue.push(links[next] as Link)
    },
  }
}

/** The wanted link and all after it, then those before it. Nothing when it is not there. */
export function rotateTo<Link>(
  links: readonly Link[],
  isWanted: (link: Link) => boolean,
): Link[] | undefined {
  const position = links.findIndex(isWanted)
  return position < 0 ? undefined : [...links.slice(position), ...links.slice(0, position)]
}
