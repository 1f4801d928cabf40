import { Emitter } from '@/emitter'
import {
  BusEvents,
  type BusTable,
  type ChannelTable,
  ContentEvents,
  EventsType,
  UserEvents,
  ZelPlayerUiEvents,
} from '../events'

/** Tells the host, on its four channels, what concerns it. */
export class EventService extends Emitter<ChannelTable> {
  /** Called after the listeners of each event; the player's component emits the event again as its own. */
  repeat: ((channel: keyof ChannelTable, ...values: unknown[]) => void) | undefined

  constructor(bus: Emitter<BusTable>) {
    super()
    const forward = (channel: keyof ChannelTable, names: Record<string, keyof BusTable>) => {
      for (const name of Object.values(names)) {
        bus.on(name, (...values: unknown[]) => this.emit(channel, ...([name, ...values] as never)))
      }
    }
    bus.on(UserEvents.PLAY_PLACEHOLDER_CLICK, () =>
      this.emit(EventsType.UserEvent, UserEvents.PLAY_IN_LIVE, undefined),
    )
    forward(EventsType.UserEvent, UserEvents)
    forward(EventsType.ContentEvent, ContentEvents)
    forward(EventsType.PlayerEvent, ZelPlayerUiEvents)
    bus.on(BusEvents.PLAYER_ERROR, (error) => this.emit(EventsType.PlayerErrorEvent, error))
  }

  override emit<Channel extends keyof ChannelTable>(
    channel: Channel,
    ...values: ChannelTable[Channel]
  ): void {
    super.emit(channel, ...values)
    this.repeat?.(channel, ...values)
  }
}
