import { convertToTimeCode } from '@/brisol'
import type { Emitter } from '@/emitter'
import type { PlayerService } from '../engine/PlayerService'
import { CastState } from '../enumerations'
import { type BusTable, type QuickSeek, UserEvents } from '../events'
import { log } from '../log'
import type { ConfigStore } from './ConfigStore'
import { Observable } from './Observable'
import type { PlayerStore } from './PlayerStore'

/** Sends the film to another place, as far as the host allows it. */
export class SeekService extends Observable {
  /** The target of the quick seeks that are adding up, in seconds. */
  target: number | undefined = undefined

  constructor(
    private readonly playerStore: PlayerStore,
    private readonly configStore: ConfigStore,
    private readonly playerService: PlayerService,
    private readonly bus: Emitter<BusTable>,
  ) {
    super()
  }

  /** A cast receiver follows the user's events on the bus instead, and does not tell when it has got there. */
  get isHere(): boolean {
    return this.playerStore.isSeekable && this.configStore.castState !== CastState.CONNECTED
  }

  /** `time` is in seconds. */
  seek(time: number): void {
    if (!this.isHere) return
    log.debug(`OnDemand progress bar seek at : ${time} (${convertToTimeCode(time)})`)
    this.playerService.seek(time)
  }

  /** Adds a quick seek to `target`; the film follows at `endSteps`. */
  step(request: QuickSeek): void {
    const { playerStore, configStore, playerService, bus } = this
    if (playerStore.isSeekable) {
      const now = configStore.isCasting ? playerStore.currentTime : playerService.getCurrentTime()
      const time = (this.target ?? now) + (request.forward ? request.value : -request.value)
      this.target = Math.min(playerStore.duration, Math.max(0, time))
    }
    bus.emit(UserEvents.SEEK_QUICK, request)
  }

  endSteps(): void {
    const { target } = this
    this.target = undefined
    if (target !== undefined) this.seek(target)
  }
}
