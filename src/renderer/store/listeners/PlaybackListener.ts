import { Events } from '@/renderer/events'
import { on } from '@/renderer/utils/subscriptions'
import { BusListener } from './BusListener'

/** Stores the duration of the film that the user watches, and his position in it. */
export class PlaybackListener extends BusListener {
  protected readonly table = [
    on(Events.PLAYER_PLAYBACK_DURATION, (id, duration) =>
      this.store.dispatch('Contents/setPlaybackDuration', { id, duration }),
    ),
    on(Events.PLAYER_PLAYTIME_UPDATED, (id, position) =>
      this.store.dispatch('Contents/setCurrentPlaybackPosition', { id, position }),
    ),
  ]
}
