import type { MediaPlayerClass } from 'dashjs'

/**
 * Class of the element in which subtitles are drawn, as paragraphs and spans. Players put it over the picture; styles
 * find the subtitles by it.
 */
export const SUBTITLE_LAYER = 'media-engine-subtitles'

/** Draws the subtitles of one stream. Without a layer the video element shows those that it can by itself. */
export class Subtitles {
  /** Where dash.js draws TTML. */
  private readonly stage = document.createElement('div')
  /** Where the cues of WebVTT are drawn: at the foot of the picture, as TTML mostly is. */
  private readonly cues = document.createElement('div')
  private following: AbortController | undefined

  constructor(
    private readonly video: HTMLVideoElement,
    container: HTMLElement,
  ) {
    const selector = `.${SUBTITLE_LAYER}`
    this.stage.style.position = 'absolute'
    this.cues.style.cssText = `position: absolute; inset: 0 10% 8%; display: flex; flex-direction: column;
      justify-content: flex-end; align-items: center; container-type: size; pointer-events: none`
    const layer = container.matches(selector) ? container : container.querySelector(selector)
    ;(layer ?? document.querySelector(selector))?.append(this.stage, this.cues)
  }

  /** dash.js keeps the stage over the picture. */
  attachTo(player: MediaPlayerClass): void {
    if (this.stage.isConnected) player.attachTTMLRenderingDiv(this.stage)
    player.on('ttmlParsed', ({ ttmlDoc }) => {
      dropForeignPictures((ttmlDoc as { body: TtmlElement | null }).body)
      // dash.js draws new subtitles at the next "timeupdate", which does not come while the film is paused.
      queueMicrotask(() => this.video.dispatchEvent(new Event('timeupdate')))
    })
  }

  /** -1 is off. */
  select(player: MediaPlayerClass, position: number): void {
    if (player.getCurrentTextTrackIndex() === position) return
    this.following?.abort()
    this.cues.replaceChildren()
    // The element never forgets a text track, not even one of an earlier stream.
    const tracks = [...(this.video.textTracks as unknown as Iterable<TextTrack & { renderingType?: string }>)]
    for (const track of tracks) track.mode = 'hidden'
    player.setTextTrack(position)
    const shown = tracks.find(({ mode }) => mode === 'showing')
    if (shown && shown.renderingType !== 'html' && this.stage.isConnected) this.drawCues(shown)
  }

  remove(): void {
    this.following?.abort()
    this.stage.remove()
    this.cues.remove()
  }

  /** Draws the cues into `cues`: the video element would draw them under everything else. */
  private drawCues(track: TextTrack): void {
    track.mode = 'hidden'
    this.following = new AbortController()
    track.addEventListener('cuechange', () => this.draw(track), { signal: this.following.signal })
  }

  private draw({ activeCues }: TextTrack): void {
    const lines = [...((activeCues ?? []) as Iterable<VTTCue>)].map((cue) => {
      const [line, text] = [document.createElement('p'), document.createElement('span')]
      line.style.cssText = 'margin: 0; text-align: center; white-space: pre-line; font: 7cqh sans-serif'
      text.style.cssText = 'color: white; background: rgb(0 0 0 / 63%)'
      text.append(cue.getCueAsHTML())
      line.append(text)
      return line
    })
    this.cues.replaceChildren(...lines)
  }
}

interface TtmlElement {
  kind: string
  /** Of a picture. */
  src?: string | null
  contents?: TtmlElement[]
}

/** Addresses of pictures that the subtitles themselves contain. */
const ownPicture = /^(#|urn:mpeg:|data:)/

/** Removes pictures from elsewhere: dash.js would load them, with the user's cookies. */
function dropForeignPictures(element: TtmlElement | null): void {
  if (!element?.contents) return
  element.contents = element.contents.filter(
    ({ kind, src }) => kind !== 'image' || ownPicture.test(src ?? ''),
  )
  element.contents.forEach(dropForeignPictures)
}
