/*
 * Lays a few lines of text over a given element and rewrites them every second from the video
 * element and the engine. The text node is made once, and is attached and refreshed only while the
 * panel is shown.
 */
import type { MediaEngine } from './types'

/** A few lines of text about what is playing, for those who look for a fault. */
export class DebugPanel {
  title: string
  private readonly text = document.createElement('pre')
  private timer: ReturnType<typeof setInterval> | undefined

  constructor(
    private readonly engine: MediaEngine,
    private readonly video: HTMLVideoElement,
  ) {
    this.title = `dash.js ${engine.version}`
    this.text.style.cssText =
      'position:absolute;top:0;left:0;margin:0;padding:8px;font:12px/1.4 monospace;color:#fff;background:#000a'
  }

  /**
   * Clears the former timer first, so that repeated calls never leave two running. Without an
   * element, `show(true)` only hides the panel.
   */
  show(shown: boolean, element?: HTMLElement): void {
    clearInterval(this.timer)
    this.text.remove()
    if (!shown || !element) return
    element.append(this.text)
    this.timer = setInterval(() => this.write(), 1000)
    // The interval first fires after a second, so the text is written once at once.
    this.write()
  }

  private write(): void {
    const { video, engine } = this
    const { buffered, currentTime, videoWidth, videoHeight } = video
    const { droppedVideoFrames, totalVideoFrames } = video.getVideoPlaybackQuality()
    // Counted to the end of the last buffered range: at 45 s with a range from 40 to 52, it is 7.0
    // s.
    const ahead = buffered.length ? buffered.end(buffered.length - 1) - currentTime : 0
    this.text.textContent = [
      this.title,
      `${currentTime.toFixed(1)} of ${engine.duration.toFixed(1)} s, ${ahead.toFixed(1)} s ahead`,
      `${videoWidth} x ${videoHeight}, ${droppedVideoFrames} of ${totalVideoFrames} frames dropped`,
      ...engine.audioTracks.filter(({ active }) => active).map(({ language }) => `sound: ${language}`),
      ...engine.textTracks.filter(({ active }) => active).map(({ name }) => `subtitles: ${name}`),
    ].join('\n')
  }
}
