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

/**
 * Whether a bought title's licence is to be renewed because it ends before the ticket. A digital copy has no end. A
 * threshold that the configuration lacks never applies.
 */
export function renewalOf(
  video: Video,
  isConnected: boolean,
  { OFFLINE_RENEW_LICENSE_INFORMATION_DAYS, RENEW_LICENSE_DAYS }: NonNullable<Configuration['DRM']>,
): Renewal {
  const { licenseExpirationDate } = video.offline
  if (video.isDigitalCopy || !video.isTicket || !video.isPurchased) return 'none'
  if (Number.isNaN(licenseExpirationDate)) return 'none'

  const licence = video.getLicenseValidityDuration()
  const ticket = ticketRemaining(video)
  if (ticket === undefined ? licenseExpirationDate === -1 : ticket <= licence) return 'none'

  const days = licence / DAY
  if (!isConnected && days <= (OFFLINE_RENEW_LICENSE_INFORMATION_DAYS ?? -1)) return 'needsConnection'
  return days <= (RENEW_LICENSE_DAYS ?? -1) ? 'now' : 'none'
}
