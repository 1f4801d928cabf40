/// <reference types="chromecast-caf-sender" />
import type { CoreService } from '../CoreService'
import { CastState } from '../enumerations'
import { ZelPlayerUiEvents } from '../events'
import { log } from '../log'

/** Milliseconds until the framework is looked for again. */
const RETRY_AFTER = 500

/** Offers to play on another screen. Nothing is loaded before the host's page has the cast framework. */
export class Casting {
  private life = new AbortController()

  constructor(private readonly core: CoreService) {}

  /**
   * `receiverId` names the application that the receivers run. Without one they run that of the last call or, if there
   * was none, their own.
   */
  enable(receiverId = this.core.configStore.castAppId): void {
    this.end()
    this.life = new AbortController()
    const { signal } = this.life
    const start = () =>
      this.start(signal).catch((error: unknown) => log.error('Casting - cannot start: ', error))

    const { configStore, bus } = this.core
    configStore.castEnabled = true
    configStore.castAppId = receiverId
    window.__onGCastApiAvailable = (isAvailable) => {
      if (isAvailable) void start()
    }
    configStore.castState = CastState.NOT_CONNECTED
    bus.emit(ZelPlayerUiEvents.CAST_STATE_CHANGED, CastState.NOT_CONNECTED)
    // The framework announces itself only once, perhaps to another player of the page.
    if (window.cast?.framework) void start()
  }

  /** What is cast goes on without this player. */
  end(): void {
    this.life.abort()
    this.core.castPlayerService?.destroy()
    this.core.castPlayerService = undefined
  }

  private async start(signal: AbortSignal): Promise<void> {
    const { CastPlayerService } = await import('../on-request/cast/CastPlayerService')
    while (!signal.aborted && !window.cast?.framework) {
      await new Promise((resolve) => setTimeout(resolve, RETRY_AFTER))
    }
    if (signal.aborted || this.core.castPlayerService) return
    const service = (this.core.castPlayerService = new CastPlayerService(this.core))
    // After the assignment, because the host may answer the first event with a film for the receiver.
    service.initialize()
  }
}
