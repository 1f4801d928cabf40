import type { CoreService } from '../CoreService'
import { BusEvents, ContentEvents } from '../events'
import { log } from '../log'
import type { PlaylistItem } from '../types'
import type { Loading } from './Loading'

/** Plays the videos of the host's playlist one after the other, and remembers how far each was watched. */
export class PlaylistPlayer {
  /** The signal of the video whose stream is awaited. It aborts when that video is loaded, or something else. */
  private awaited: AbortSignal | undefined

  constructor(
    private readonly core: CoreService,
    private readonly loading: Loading,
  ) {
    const { bus } = core
    bus.on(ContentEvents.VIDEO_END, () => {
      const next = this.getNextPlaylistIndex()
      // Not while the stream of a video is awaited that the user has chosen meanwhile.
      if (next !== null && this.awaited?.aborted !== false) this.loadPlaylist(next)
    })
    bus.on(BusEvents.VZL_PLAYLIST_ITEM_SELECTED, ({ item }) => void this.load(item))
    bus.on(ContentEvents.VIDEO_PLAYBACK_TIME, ({ id, time }) => {
      const item = this.items.find(({ content }) => content.id === id)
      if (!item) return
      item.startTime = time
      const duration = core.playerStore.duration / 60
      // Replaced, not changed, because the record is the host's.
      if (item.content.duration !== duration) item.content = { ...item.content, duration }
    })
  }

  /** Does nothing when there is no such item. */
  loadPlaylist(index = 0): void {
    const item = this.items[index]
    if (!item) return
    this.loading.check()
    void this.load(item)
  }

  /** The first one, while something outside of the playlist plays; null after the last one. */
  getNextPlaylistIndex(): number | null {
    const { content } = this.core.contentStore
    if (!content) return null
    const next = this.items.findIndex((item) => item.content.id === content.id) + 1
    return next < this.items.length ? next : null
  }

  private get items(): readonly PlaylistItem[] {
    return this.core.contentStore.playlist?.items ?? []
  }

  private async load(item: PlaylistItem): Promise<void> {
    const overtaken = (this.awaited = this.loading.overtake())
    try {
      const stream = typeof item.stream === 'function' ? await item.stream() : item.stream
      if (overtaken.aborted) return
      const { content, startTime = 0 } = item
      const seconds = 60 * (content.duration ?? 0)
      // A video that was seen to its end begins anew.
      const resume = startTime > 0 && !(startTime > seconds - 1 && seconds > 0)
      // Before `load`, which reads the age rating from the content.
      this.core.contentStore.content = { ...content, ...(seconds && { duration: seconds }) }
      this.loading.load(resume ? { ...stream, startTime } : stream)
    } catch (reason) {
      if (this.awaited === overtaken) this.awaited = undefined
      log.warn('ZelPlayerUI - cannot load playlist item ', reason)
    }
  }
}
