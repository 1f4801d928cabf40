import type { Router } from 'vue-router'
import { AuthentState, OfflineStatus } from '@/constants'
import { i18n, type TextKey } from '@/i18n'
import { IPCEvents } from '@/ipcevents'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import { Routes } from '@/renderer/routes'
import { ModalPopinService, type PopinOptions } from '@/renderer/services/ModalPopinService'
import type { WindowStore } from '@/renderer/store/tables'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import { escapeMarkup } from '@/renderer/utils/markup'
import { nextTurn } from '@/renderer/utils/turns'
import { until } from '@/renderer/utils/until'
import { alertOnce } from './messages'

/** The title that a link is about, by its ticket or by the platform's id. */
interface LinkedTitle {
  ticketId?: string
  videoId?: string
}

/** What the portal writes for a title without a ticket. */
const NO_TICKET = 'undefined'

/** A link reads `ciravel://action`, then, where it is about a title, `:ticket` and `:video`. */
function parseLink(link: string): (LinkedTitle & { action: string }) | undefined {
  const [, action, ticketId, videoId] = link.split(':')
  return action === undefined ? undefined : { action: action.replace('//', ''), ticketId, videoId }
}

/** Follows the links of the application's scheme. Any page of the web can contain one. */
export class DeepLinks {
  private readonly actions: Record<string, (title: LinkedTitle) => unknown> = {
    download: (title) => this.download(title),
    refresh: () => this.router.push(`/myvideos?refresh=${Date.now()}`),
    play: (title) => this.play(title),
  }
  /** Closes the question that the last link has asked. */
  private withdraw: () => void = () => undefined

  constructor(
    private readonly store: WindowStore,
    private readonly router: Router,
  ) {}

  async manageDeepLink(link: string): Promise<void> {
    log.info('$on DEEP_LINK', link)
    const parsed = parseLink(link)
    if (!parsed) return
    const { action, ...title } = parsed
    if (action === 'login' || action === 'login/') {
      bus.$emit(IPCEvents.USER_LOGIN)
      return
    }
    await this.endOfSignIn()
    if (this.state !== AuthentState.Connected && this.state !== AuthentState.Offline) {
      alert('DEEPLINK_NOT_CONNECTED')
    } else if (Object.hasOwn(this.actions, action)) {
      await this.actions[action]?.(title)
    } else {
      log.warn('[DEEP_LINK] Invalid action : ', action)
    }
  }

  /** Waits for the sign-in, since a link can start the application. One turn later the library is being fetched. */
  private async endOfSignIn(): Promise<void> {
    if (!this.isSigningIn) return
    await until(() => !this.isSigningIn)
    await nextTurn()
  }

  private async download(title: LinkedTitle): Promise<void> {
    if (this.state === AuthentState.Offline) alert('DEEPLINK_OFFLINE_DOWNLOAD')
    else if (title.ticketId) await this.downloadVideo(title)
  }

  /** Refreshes the library once if the title is missing: the user may have bought it a moment ago. */
  private async downloadVideo(title: LinkedTitle, isRetry = false): Promise<void> {
    const video = await this.inLibrary(() => this.find(title))
    if (video) {
      await this.offer(video)
    } else if (isRetry || title.ticketId === NO_TICKET || !(await this.refresh())) {
      alert('DEEPLINK_INVALID_TICKET')
    } else {
      await this.downloadVideo(title, true)
    }
  }

  private async offer(video: Video): Promise<void> {
    if (!video.isDownloaded) {
      await this.router.push({ name: Routes.DownloadsCategories })
      onDownload(video)
      return
    }
    const isWhole = video.offline.status === OfflineStatus.Finished
    const text = isWhole ? 'DEEPLINK_VIDEO_ALREADY_DOWNLOADED' : 'DEEPLINK_VIDEO_DOWNLOADING'
    this.ask({
      title: i18n.t('WARNING'),
      ...about(video, text),
      button1: { label: i18n.t('OK') },
    })
  }

  private async play(title: LinkedTitle): Promise<void> {
    if (!title.ticketId) return
    const video = await this.inLibrary(() => this.find(title, true) ?? this.find(title))
    if (video?.isOffline) {
      // If a film is playing, this one replaces it: going back must not lead to the earlier film.
      const replace = this.router.currentRoute.value.name === Routes.Player
      await this.router.push({ name: Routes.Player, params: { videoid: video.id }, replace })
    } else if (video) {
      this.ask({
        title: i18n.t('DEEPLINK_VIDEO_POPIN_TITLE'),
        ...about(video, 'DEEPLINK_VIDEO_NOT_DOWNLOADED'),
        button1: { label: i18n.t('OK'), cb: () => onDownload(video) },
        button2: { label: i18n.t('CANCEL') },
      })
    } else {
      alert('DEEPLINK_INVALID_TICKET')
    }
  }

  /** Closes the question of the link before: a page of the web can open any number of links. */
  private ask(question: PopinOptions): void {
    this.withdraw()
    this.withdraw = ModalPopinService.getInstance().popin({ ...question, overFilm: true })
  }

  /** Looks again after a refresh that is under way, since that can bring the missing video. */
  private async inLibrary(find: () => Video | undefined): Promise<Video | undefined> {
    const { getters } = this.store
    const video = find()
    if (video || !getters['Contents/isFetching']) return video
    await until(() => !getters['Contents/isFetching'])
    return find()
  }

  private find({ ticketId = '', videoId }: LinkedTitle, isOffline = false): Video | undefined {
    const { getters } = this.store
    const [byId, byVideoId] = isOffline
      ? [getters['Contents/getOfflineVideoFromId'], getters['Contents/findOfflineVideoFromVideoId']]
      : [getters['Contents/getVideoFromId'], getters['Contents/getVideoFromVideoId']]
    const household = getters['Authentication/currentUser']?.householdId
    const id = household === undefined ? ticketId : `${ticketId}_${household}`
    return byId(id) ?? (videoId ? byVideoId(videoId) : undefined)
  }

  private async refresh(): Promise<boolean> {
    try {
      await this.store.dispatch('Contents/fetchVYK')
      return true
    } catch (error) {
      log.error('The linked title was not looked for: ', error)
      return false
    }
  }

  private get isSigningIn(): boolean {
    return this.store.state.Authentication.isFindingUser || this.state === AuthentState.Connecting
  }

  private get state(): AuthentState {
    return this.store.getters['Authentication/authenticationState']
  }
}

function onDownload(video: Video): void {
  bus.$emit(Events.VIDEO_CHOOSE_QUALITY, [video])
}

function about({ title }: Video, text: TextKey): { content: string; html: true } {
  return { content: i18n.t(text, { VIDEO: escapeMarkup(title) }), html: true }
}

function alert(text: TextKey): void {
  void alertOnce(i18n.t(text), { overFilm: true })
}
