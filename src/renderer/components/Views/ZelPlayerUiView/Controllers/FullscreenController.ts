import { IPCEvents } from '@/ipcevents'
import { callShell } from '@/renderer/business/remote/RemoteService'
import { Events } from '@/renderer/events'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import { subscribe } from '@/renderer/utils/subscriptions'
import type { Player } from '../player'

/** The player asks for full screen, the window enters it, and then the player is told. */
export class FullscreenController {
  private isOn = false
  /** The state that was last requested; the window reaches it a moment later. */
  private isWanted = false
  private holdsEscape = false
  private readonly life = new AbortController()

  constructor(private readonly player: Player) {}

  get isFullscreen(): boolean {
    return this.isOn
  }

  initialize(): void {
    this.player.enableFullscreenByApplication(true)
    const { signal } = this.life
    const complain = (error: unknown) => log.warn('Full screen: ', error)
    const follow = (isOn: boolean) => void this.follow(isOn).catch(complain)
    signal.addEventListener('abort', subscribe(IPCEvents.FULLSCREEN_CHANGED, follow))
    // The browser knows these keys for a page in full screen, but not for a window.
    for (const type of ['keydown', 'keyup'] as const) {
      window.addEventListener(type, (event) => this.onEscape(event), { signal, capture: true })
    }
    window.addEventListener('keydown', (event) => this.onF11(event), { signal, capture: true })
    callShell('window.isFullScreen').then(follow, complain)
  }

  setFullscreen(fullscreen: boolean): void {
    this.isWanted = fullscreen
    this.player.setApplicationFullscreen(fullscreen)
    bus.$emit(Events.PLAYER_TOGGLE_FULLSCREEN, fullscreen)
  }

  destroy(): void {
    this.life.abort()
  }

  /** A press of Escape that leaves full screen does nothing else: an open panel of the player stays open. */
  private onEscape(event: KeyboardEvent): void {
    if (event.key !== 'Escape') return
    if (event.type === 'keydown') this.holdsEscape = this.isOn || this.isWanted
    if (!this.holdsEscape) return
    event.preventDefault()
    event.stopImmediatePropagation()
    // Only once: `PLAYER_TOGGLE_FULLSCREEN` toggles, so a second request would enter full screen again.
    if (event.type === 'keydown' && this.isWanted) this.setFullscreen(false)
  }

  private onF11({ key, repeat }: KeyboardEvent): void {
    if (key === 'F11' && !repeat) this.setFullscreen(!this.isWanted)
  }

  private async follow(isOn: boolean): Promise<void> {
    if (isOn === this.isOn || this.life.signal.aborted) return
    this.isOn = this.isWanted = isOn
    await callShell('window.setMenuBarVisible', !isOn)
    this.player.setApplicationFullscreen(isOn)
    bus.$emit(isOn ? Events.PLAYER_FULLSCREEN_ENTERED : Events.PLAYER_FULLSCREEN_EXITED)
  }
}
