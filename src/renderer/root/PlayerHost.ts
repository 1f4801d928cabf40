import { ref } from 'vue'
import type { Router } from 'vue-router'
import { IPCEvents } from '@/ipcevents'
import { MenusUtils } from '@/renderer/business/remote/MenusUtils'
import { callShell, RemoteService, sendToMain } from '@/renderer/business/remote/RemoteService'
import { Events } from '@/renderer/events'
import { Routes } from '@/renderer/routes'
import type { WindowStore } from '@/renderer/store/tables'
import { bus } from '@/renderer/utils/bus'
import type { Unsubscribe } from '@/renderer/utils/subscriptions'

/** The menu's commands while a film is shown. The player itself switches those of the sound. */
const COMMANDS = ['player_quit', 'go_to_start', 'play_pause', 'volume_decrease', 'volume_increase']
const SOUND = ['player_mute', 'player_unmute']
const FULL_SCREEN = 'fullscreen_enter'

/** Shows the playback screen and leaves it, with the menu and the window's full screen in step. */
export class PlayerHost {
  /** The player fills the main area. */
  readonly displayPlayer = ref(false)
  /** When the film was shown, in milliseconds since the epoch; 0 when there is none. */
  private playTime = 0
  /** The film was opened in offline mode, in which the library holds only the downloads. */
  private beganOffline = false
  /** The film is to be left, and the screen behind it is not there yet. */
  private isClosing = false

  constructor(
    private readonly store: WindowStore,
    private readonly router: Router,
  ) {}

  async onDisplayPlayer(id: string): Promise<void> {
    this.displayPlayer.value = true
    void this.router.push({ name: Routes.Player, params: { videoid: id } })
    this.playTime = Date.now()
    enable(COMMANDS, true)
    const isFullScreen = await callShell('window.isFullScreen')
    enable([FULL_SCREEN], this.displayPlayer.value && !isFullScreen)
  }

  /** Leaves the film once, however often that is asked for: a second step back would leave the library, too. */
  onClosePlayer(reason?: { ticketExpired: string }): void {
    const id = this.playedId
    if (!id || this.isClosing) return
    this.isClosing = true
    if (this.playTime) bus.$emit(Events.VIDEO_STOP, id, Date.now() - this.playTime)
    this.playTime = 0
    if (this.store.getters['Authentication/offline']) {
      bus.$emit(Events.REFRESH_VIDEO)
      void this.router.push('/offline')
    } else {
      this.router.back()
      if (reason?.ticketExpired) bus.$emit(Events.REFRESH_VIDEO)
    }
  }

  onPlayerToggleFullscreen(): void {
    sendToMain(IPCEvents.TOGGLE_FULLSCREEN)
  }

  onPlayerFullscreenEntered(): void {
    enable([FULL_SCREEN], false)
  }

  onPlayerFullscreenExited(): void {
    enable([FULL_SCREEN], this.playedId !== undefined)
  }

  /** A sign-out, a maintenance or a link leaves the player without `PLAYER_CLOSE`: only the route tells. */
  followRoute(): Unsubscribe {
    return this.router.afterEach((to, from, failure) => {
      this.isClosing = false
      if (failure || to.name === from.name) return
      if (to.name === Routes.Player) this.beganOffline = this.store.getters['Authentication/offline']
      if (from.name === Routes.Player) return this.leave()
    })
  }

  private async leave(): Promise<void> {
    this.displayPlayer.value = false
    this.playTime = 0
    // The user came online during the film: the whole library is read only now, so as not to interrupt him.
    if (this.beganOffline && this.store.getters['Authentication/authenticated'])
      bus.$emit(Events.REFRESH_VIDEO)
    enable([FULL_SCREEN, ...COMMANDS, ...SOUND], false)
    await callShell('window.setMenuBarVisible', true)
    if (RemoteService.system !== 'darwin') await callShell('window.setFullScreen', false)
  }

  private get playedId(): string | undefined {
    const { name, params } = this.router.currentRoute.value
    return name === Routes.Player ? String(params['videoid']) : undefined
  }
}

function enable(items: string[], enabled: boolean): void {
  for (const item of items) MenusUtils.enableMenuItem(item, enabled)
}
