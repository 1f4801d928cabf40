/*
 * Offers the player's commands in two places: a context menu built anew at each opening, and the
 * application's menu, whose commands arrive as events. Both end in the same calls on the player.
 * `initialize` subscribes to the events and `destroy` releases them; the context menu needs
 * neither.
 */
import { i18n, type TextKey } from '@/i18n'
import { MenusUtils } from '@/renderer/business/remote/MenusUtils'
import { callShell } from '@/renderer/business/remote/RemoteService'
import { Events } from '@/renderer/events'
import { on, subscribeAll, type Unsubscribe } from '@/renderer/utils/subscriptions'
import { PlayerState } from '@/zelplayerui'
import type { Player } from '../player'
import type { FullscreenController } from './FullscreenController'

/**
 * `null` fills a place between groups of commands and has neither text nor action.
 */
type Entry = { label: TextKey; does: () => void } | null

/** The player's context menu, and its commands in the application's menu. */
export class MenuController {
  private release?: Unsubscribe

  constructor(
    private readonly player: Player,
    private readonly fullscreen: Pick<FullscreenController, 'isFullscreen' | 'setFullscreen'>,
  ) {}

  initialize(): void {
    this.release = subscribeAll([
      on(Events.PLAYER_GO_TO_START, () => this.goToStart()),
      on(Events.PLAYER_TOGGLE_PAUSE, () => this.togglePlayPause()),
      on(Events.PLAYER_INCREASE_VOLUME, () => this.player.increaseVolume()),
      on(Events.PLAYER_DECREASE_VOLUME, () => this.player.decreaseVolume()),
      on(Events.PLAYER_MUTE, () => this.player.setMute(true)),
      on(Events.PLAYER_UNMUTE, () => this.player.setMute(false)),
    ])
    // The menu items have to match the player from the start, before any change of the volume.
    this.onPlayerVolumeMute()
  }

  destroy(): void {
    this.release?.()
  }

  /** Exactly one of the two items can be chosen. */
  onPlayerVolumeMute(): void {
    const isMuted = this.player.getMute()
    MenusUtils.enableMenuItem('player_mute', !isMuted)
    MenusUtils.enableMenuItem('player_unmute', isMuted)
  }

  async displayMenu(event: Event): Promise<void> {
    event.preventDefault()
    // Built once and kept while the menu is open: the answer is a place in this very list, and its
    // actions follow the state that the labels showed.
    const entries = this.entries()
    // The `null` entries are passed on too, so that places agree on both sides: 0 is full screen,
    // 2 go to start, 3 play or pause.
    const chosen = await callShell(
      'menu.popup',
      entries.map((entry) => entry && i18n.t(entry.label)),
    )
    // Compared with `undefined` because 0 is a valid choice, the full screen entry.
    if (chosen !== undefined) entries[chosen]?.does()
  }

  private entries(): Entry[] {
    const { isFullscreen } = this.fullscreen
    const isMuted = this.player.getMute()
    return [
      {
        label: isFullscreen ? 'MENU_FULLSCREEN_QUIT' : 'MENU_FULLSCREEN_ENTER',
        // Uses the value read for the label, so the entry does what it said even if the window has
        // changed since.
        does: () => this.fullscreen.setFullscreen(!isFullscreen),
      },
      null,
      { label: 'MENU_GO_TO_START', does: () => this.goToStart() },
      { label: 'MENU_PLAY_PAUSE', does: () => this.togglePlayPause() },
      null,
      { label: 'MENU_VOLUME_INCREASE', does: () => this.player.increaseVolume() },
      { label: 'MENU_VOLUME_DECREASE', does: () => this.player.decreaseVolume() },
      {
        label: isMuted ? 'MENU_VOLUME_UNMUTE' : 'MENU_VOLUME_MUTE',
        does: () => this.player.setMute(!isMuted),
      },
    ]
  }

  private goToStart(): void {
    this.player.seek(0)
    // Seeking alone would leave a paused film paused at its start.
    this.player.play()
  }

  private togglePlayPause(): void {
    // Only a paused player is started; in any other state the command pauses.
    if (this.player.getPlayerState() === PlayerState.PAUSED) this.player.play()
    else this.player.pause()
  }
}
