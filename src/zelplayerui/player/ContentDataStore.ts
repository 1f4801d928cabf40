import { RecordStatus, VideoType } from '../enumerations'
import type { ChannelData, ContentData, Playlist } from '../types'
import { Observable } from './Observable'

/** What is played. */
export class ContentDataStore extends Observable {
  content: ContentData | null = null
  /** Seconds by which this machine's clock is ahead. */
  clockOffset = 0
  /** Milliseconds since the epoch, renewed every ten seconds. */
  now = Date.now()

  private all: readonly ChannelData[] = []
  private channel: ChannelData | null = null
  private list: Playlist | null = null

  /** Renews `now` until `signal` aborts. */
  runClock(signal: AbortSignal): void {
    const timer = setInterval(() => (this.now = Date.now()), 10_000)
    signal.addEventListener('abort', () => clearInterval(timer))
  }

  /** The channels of a live service. */
  get channels(): readonly ChannelData[] {
    return this.all
  }

  set channels(channels: readonly ChannelData[]) {
    if (Array.isArray(channels)) this.all = channels
  }

  get currentChannel(): ChannelData | null {
    return this.channel
  }

  /** The channel's programme becomes the content. */
  set currentChannel(channel: ChannelData | null) {
    this.channel = channel
    if (channel) this.content = channel.currentProgram ?? null
  }

  get playlist(): Playlist | null {
    return this.list
  }

  set playlist(playlist: Playlist | null | undefined) {
    if (playlist && !Array.isArray(playlist.items)) return
    for (const item of playlist?.items ?? []) item.startTime ??= 0
    this.list = playlist ?? null
  }

  /** Milliseconds since the epoch, by the operator's clock. */
  get liveCurrentTime(): number {
    return this.now - 1000 * (Number(this.clockOffset) || 0)
  }

  /** A recording that is still being made: its end is not there yet. */
  get isContentRecording(): boolean {
    const { type, recordStatus, recordEndTime } = this.content ?? {}
    if (type !== VideoType.RECORD || recordStatus !== RecordStatus.RECORDING) return false
    return !recordEndTime || recordEndTime >= Date.now()
  }

  /** Seconds that such a recording is going to have, if the host knows. */
  get recordingLength(): number | undefined {
    return (this.isContentRecording && this.content?.duration && this.content.duration / 1000) || undefined
  }

  reset(): void {
    Object.assign(this, new ContentDataStore())
  }
}
