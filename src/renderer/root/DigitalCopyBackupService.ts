import { defineAsyncComponent } from 'vue'
import { rememberBackup } from '@/renderer/business/content/backup-request'
import { STEPS } from '@/renderer/components/Modals/backup/steps'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import { afterFilm } from '@/renderer/services/after-film'
import { type OnDemandElement, showOnDemand } from '@/renderer/services/on-demand'
import type { WindowStore } from '@/renderer/store/tables'
import { log } from '@/renderer/utils/log'
import { on, subscribeAll, type Unsubscribe } from '@/renderer/utils/subscriptions'

const DigitalCopyBackupModal = defineAsyncComponent(
  () => import('@/renderer/components/Modals/backup/DigitalCopyBackupModal.vue'),
)

/** Shows the wizard in which the user saves what he bought, starts the backup, and tells him when it has ended. */
export class DigitalCopyBackupService {
  private static readonly instance: DigitalCopyBackupService = new DigitalCopyBackupService()

  static getInstance(): DigitalCopyBackupService {
    return DigitalCopyBackupService.instance
  }

  private store!: WindowStore
  private wizard?: OnDemandElement<unknown> & { step: STEPS }
  private unsubscribe?: Unsubscribe
  /** Cancels the page about the end of a backup while it waits for the end of a film. */
  private stopWaiting?: Unsubscribe

  constructor() {
    if (DigitalCopyBackupService.instance) {
      throw new Error('The DigitalCopyBackupService is a singleton class and cannot be created!')
    }
  }

  init(store: WindowStore): void {
    this.store = store
    const withoutPlatform = [Events.VYK_MAINTENANCE_ENTER, Events.OFFLINE_MODE, Events.DISCONNECTED] as const
    this.unsubscribe = subscribeAll([
      on(Events.BACKUP_OPEN, () => this.displayBackup()),
      on(Events.BACKUP_ENDED, () => this.checkBackupEnd()),
      ...withoutPlatform.map((event) => on(event, () => this.giveUpChoice())),
    ])
  }

  release(): void {
    this.unsubscribe?.()
    this.destroy()
  }

  displayBackup(): void {
    this.displayDigitalCopyBackupModal(STEPS.WELCOME)
  }

  /** Replaces a wizard that is open, even if the user has selected something there. */
  displayDigitalCopyBackupModal(step: STEPS): void {
    this.hide()
    const onMove = (next: STEPS) => (wizard.step = next)
    const wizard = {
      step,
      ...showOnDemand(DigitalCopyBackupModal, {
        step,
        onMove,
        onStart: (videos: Video[]) => this.onStart(videos),
        onClose: () => this.hide(),
      }),
    }
    this.wizard = wizard
  }

  /** The wizard closes at once. */
  private async onStart(videos: Video[]): Promise<void> {
    await this.startDownload(videos).catch((error: unknown) => log.error('The backup did not start: ', error))
  }

  /** Resolves when everything was begun; what follows is seen in each video's own status. */
  async startDownload(videos: readonly Video[]): Promise<void> {
    const { getters, commit, dispatch } = this.store
    const { householdId = '' } = getters['Authentication/currentUser'] ?? {}
    rememberBackup(householdId, videos, getters['Contents/getPendingBackupVideos'])
    if (!getters['Parameters/getDigitalCopyBackup']) commit('Parameters/setDigitalCopyBackup', true)
    await dispatch('Contents/backupVideos', [...videos])
  }

  checkBackupEnd(): void {
    if (this.store.getters['Contents/getPendingBackupVideos'].length > 0) return
    this.stopWaiting?.()
    this.stopWaiting = afterFilm(() => this.notifyBackupEnd())
  }

  /** Also cancels the page that waits for the end of a film. */
  destroy(): void {
    this.stopWaiting?.()
    this.hide()
  }

  private hide(): void {
    this.wizard?.destroy()
    this.wizard = undefined
  }

  /** Closes the wizard, since it offers nothing without the platform. The page about the end of a backup stays. */
  private giveUpChoice(): void {
    if (this.wizard?.step !== STEPS.END) this.hide()
  }

  /** Several videos that end together each cause this call: the page that is open already updates itself. */
  private notifyBackupEnd(): void {
    if (this.wizard?.step !== STEPS.END) this.displayDigitalCopyBackupModal(STEPS.END)
    this.store.commit('Parameters/setDigitalCopyBackup', false)
  }
}
