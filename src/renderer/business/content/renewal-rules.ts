/** When rights end, and which licences are renewed. */
import type { Configuration } from '@/configuration'
import type { Video } from '@/renderer/model/contents/Video'

const DAY = 86_400_000

/** Another household's digital copy never ends, even for a user who only rents the film himself. */
export function isRented({ isRent, isDigitalCopy }: Video): boolean {
  return isRent && !isDigitalCopy
}

/** Milliseconds until a rental ends; nothing while its end is not known. */
export function rentalRemaining(video: Video): number | undefined {
  const end = video.offline.licenseExpirationDate
  const isKnown = end === -1 ? video.maxWatchingDate > 0 : !Number.isNaN(end)
  return isKnown ? video.getLicenseValidityDuration() : undefined
}

/** Milliseconds until the ticket allows no more watching; nothing when the ticket sets no end. */
export function ticketRemaining(video: Video): number | undefined {
  return video.maxWatchingDate > 0 ? video.getTicketValidityDuration() : undefined
}

export type Renewal = 'none' | 'now' | 'needsConnection'

/** Days that a bought title's licence still lasts, if it ends before the ticket. A digital copy has no end. */
export function renewableDays(video: Video): number | undefined {
  const { licenseExpirationDate } = video.offline
  if (video.isDigitalCopy || !video.isTicket || !video.isPurchased) return undefined
  if (Number.isNaN(licenseExpirationDate)) return undefined

  const licence = video.getLicenseValidityDuration()
  const ticket = ticketRemaining(video)
  if (ticket === undefined ? licenseExpirationDate === -1 : ticket <= licence) return undefined
  return licence / DAY
}

/** What is done for a licence that could be renewed. A threshold that the configuration lacks never applies. */
export function renewalOf(
  days: number | undefined,
  isConnected: boolean,
  { OFFLINE_RENEW_LICENSE_INFORMATION_DAYS, RENEW_LICENSE_DAYS }: NonNullable<Configuration['DRM']>,
): Renewal {
  if (days === undefined) return 'none'
  if (!isConnected && days <= (OFFLINE_RENEW_LICENSE_INFORMATION_DAYS ?? -1)) return 'needsConnection'
  return days <= (RENEW_LICENSE_DAYS ?? -1) ? 'now' : 'none'
}
