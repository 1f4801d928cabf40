import { callShell } from '@/renderer/business/remote/RemoteService'
import { Events } from '@/renderer/events'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import type { Player } from '../player'

/** The player asks for full screen, the window enters it, and then the player is told. */
export class FullscreenController {
  private isOn = false
  /** What was last asked of the window, which takes its time. */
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
    const follow = () => void this.follow().catch((error: unknown) => log.warn('Full screen: ', error))
    window.addEventListener('resize', follow, { signal })
    // The browser would leave full screen of a page by itself, but not that of a window.
    for (const type of ['keydown', 'keyup'] as const) {
      window.addEventListener(type, (event) => this.onEscape(event), { signal, capture: true })
    }
    follow()
  }

  setFullscreen(fullscreen: boolean): void {
    this.isWanted = fullscreen
    this.player.setApplicationFullscreen(fullscreen)
    bus.$emit(Events.PLAYER_TOGGLE_FULLSCREEN, fullscreen)
  }

  destroy(): void {
    this.life.abort()
  }

  /** The whole press is for full screen: an open panel waits for the next one. */
  private onEscape(event: KeyboardEvent): void {
    if (event.key !== 'Escape') return
    if (event.type === 'keydown') this.holdsEscape = this.isOn || this.isWanted
    if (!this.holdsEscape) return
    event.preventDefault()
    event.stopImmediatePropagation()
    // Asked twice, the window would come back.
    if (event.type === 'keydown' && this.isWanted) this.setFullscreen(false)
  }

  private async follow(): Promise<void> {
    const isOn = await callShell('window.isFullScreen')
    if (isOn === this.isOn || this.life.signal.aborted) return
    this.isOn = this.isWanted = isOn
    await callShell('window.setMenuBarVisible', !isOn)
    this.player.setApplicationFullscreen(isOn)
    bus.$emit(isOn ? Events.PLAYER_FULLSCREEN_ENTERED : Events.PLAYER_FULLSCREEN_EXITED)
  }
}
