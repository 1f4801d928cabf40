/** An update of the decryption module can make the stored licences useless: all are renewed, each as soon as it can be. */
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { Patience } from '@/renderer/business/download/Patience'
import { verdictOn, type Verdict } from '@/renderer/business/download/verdict'
import type { Session } from '@/renderer/model/authentication/Session'
import type { Video } from '@/renderer/model/contents/Video'
import { log } from '@/renderer/utils/log'
import { endsSession } from '../../session-errors'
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
  const troubles: Verdict[] = []
  for (const video of context.getters.getOfflineVideos) {
    const { id } = video.offline
    if (video.lent || !outdated.has(id)) continue
    const trouble = await renew(context, video)
    if (trouble) troubles.push(trouble)
    else outdated.delete(id)
    localStorage.setItem(OUTDATED, JSON.stringify([...outdated]))
  }
  if (outdated.size === 0) {
    log.info('renewAllPersistentLicenses ok')
    localStorage.removeItem(UPDATED)
    localStorage.removeItem(OUTDATED)
  }
  const again = () => void context.dispatch('renewAllPersistentLicenses')
  if (troubles.length) renewals.wait(UPDATED, again, !troubles.includes('passing'))
  else renewals.forget(UPDATED)
}

/** Nothing when there is no more to be done: a refused licence is not asked for again. */
async function renew({ dispatch }: Context<'Contents'>, video: Video): Promise<Verdict | undefined> {
  try {
    await dispatch('renewLicense', { video })
  } catch (error) {
    log.error('renewAllPersistentLicenses ', error)
    const verdict = endsSession(error) ? 'passing' : verdictOn(error)
    if (verdict !== 'refused') return verdict
  }
  return undefined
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
