/** An update of the decryption module can make the stored licences useless: all are renewed, each as soon as it can be. */
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { Patience } from '@/renderer/business/download/Patience'
import { verdictOn, type Verdict } from '@/renderer/business/download/verdict'
import type { Session } from '@/renderer/model/authentication/Session'
import type { Video } from '@/renderer/model/contents/Video'
import { log } from '@/renderer/utils/log'
import type { ActionsOf, Context } from '../../tables'

/** In the local storage: the module's new version, until all licences are renewed for it. */
const UPDATED = 'widevineUpdated'
/** In the local storage: the engine's ids of the downloads whose licence is still to be renewed, as JSON. */
const OUTDATED = 'outdatedLicences'

const renewals = new Patience()
const renewing = new WeakSet<Session>()

export function noteModuleUpdate(version: string | undefined): void {
  localStorage.setItem(UPDATED, String(version))
  localStorage.removeItem(OUTDATED)
}

export function forgetRenewals(): void {
  renewals.clear()
}

export const moduleUpdateActions: ActionsOf<'Contents', 'renewAllPersistentLicenses'> = {
  async renewAllPersistentLicenses(context) {
    const { session, currentUser } = context.rootState.Authentication
    // Abroad, the platform refuses all of them.
    if (!localStorage.getItem(UPDATED) || !currentUser?.inAllowedCountry || renewing.has(session)) return
    log.info('[Contents][A] renewAllPersistentLicenses')
    renewing.add(session)
    try {
      await renewOutdated(context)
    } catch (error) {
      log.error('renewAllPersistentLicenses ', error)
    } finally {
      renewing.delete(session)
    }
  },
}

/** One after the other: in parallel, each would renew the platform's token for itself. */
async function renewOutdated(context: Context<'Contents'>): Promise<void> {
  const outdated = await readOutdated()
  let trouble: Verdict | undefined
  for (const video of context.getters.getOfflineVideos) {
    const { id } = video.offline
    if (video.lent || !outdated.has(id)) continue
    switch (await renew(context, video)) {
      case 'renewed':
      case 'refused':
        outdated.delete(id)
        break
      case 'abroad':
        // The others would be refused, too. The next refresh of the library asks for them.
        return renewals.forget(UPDATED)
      case 'withheld':
      case 'doubtful':
        trouble ??= 'doubtful'
        break
      case 'ended':
      case 'failing':
      case 'passing':
        trouble = 'passing'
    }
    localStorage.setItem(OUTDATED, JSON.stringify([...outdated]))
  }
  if (outdated.size === 0) {
    log.info('renewAllPersistentLicenses ok')
    localStorage.removeItem(UPDATED)
    localStorage.removeItem(OUTDATED)
  }
  const again = () => void context.dispatch('renewAllPersistentLicenses')
  if (trouble) renewals.fail(UPDATED, { verdict: trouble, isAlone: true }, again)
  else renewals.forget(UPDATED)
}

async function renew({ dispatch }: Context<'Contents'>, video: Video): Promise<Verdict | 'renewed'> {
  try {
    await dispatch('renewLicense', { video })
    return 'renewed'
  } catch (error) {
    log.error('renewAllPersistentLicenses ', error)
    return verdictOn(error)
  }
}

/** Also the downloads of other households, whose turn comes when they sign in. */
async function readOutdated(): Promise<Set<string>> {
  const stored = await DownloadService.getInstance().getVideos(({ offline }) =>
    Boolean(offline?.licenseSessionId),
  )
  const ids = stored.flatMap(({ offline }) => offline?.id || [])
  const noted = localStorage.getItem(OUTDATED)
  return new Set(noted === null ? ids : ids.filter((id) => noted.includes(JSON.stringify(id))))
}
