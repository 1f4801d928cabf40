import { ExpirationService } from '@/renderer/business/content/ExpirationService'
import { Events } from '@/renderer/events'
import { log } from '@/renderer/utils/log'
import { on } from '@/renderer/utils/subscriptions'
import { BusListener } from './BusListener'

/** Brings the end of a rental or of its ticket into the store, which refuses to remove a film that is being watched. */
export class ContentListener extends BusListener {
  protected readonly table = [
    on(Events.POWER_RESUME, () => ExpirationService.getInstance().checkAgain()),
    on(Events.VIDEO_EXPIRED, async (id) => {
      log.info('APP - VIDEO_EXPIRED')
      await this.store.dispatch('Contents/videoExpired', { id }).catch(refused('video expired'))
    }),
    on(Events.TICKET_EXPIRED, async (id) => {
      log.info('APP - TICKET_EXPIRED')
      await this.store.dispatch('Contents/ticketExpired', { id }).catch(refused('ticket expired'))
    }),
  ]
}

const refused = (what: string) => (error: unknown) => log.info(what, error)
