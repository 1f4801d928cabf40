/** What actions need of the platform: its clients and the user for whom they ask. */
import { AuthentState, DELIVERY_MODE } from '@/constants'
import { VideoReleaseSessionScheduler } from '@/renderer/business/content/VideoReleaseSessionScheduler'
import { RemoteService } from '@/renderer/business/remote/RemoteService'
import type { Cadmo } from '@/renderer/business/servicePlatform/vod/Cadmo'
import { ContentApiFactory } from '@/renderer/business/servicePlatform/vod/ContentApiFactory'
import type { PlayableInfo, Playback } from '@/renderer/business/servicePlatform/vod/Playback'
import type { User } from '@/renderer/model/authentication/User'
import type { Video } from '@/renderer/model/contents/Video'
import { GivenUp, whileWanted } from '@/renderer/utils/given-up'
import { log } from '@/renderer/utils/log'
import type { Context } from '../../tables'
import { getDeliveryModeForDigitalCopy } from '../delivery-mode'

/** Fails where the configuration names no platform. */
export function getApi(): Cadmo {
  return configured(ContentApiFactory.getInstance().api)
}

function getPlaybackApi(): Playback {
  return configured(ContentApiFactory.getInstance().playbackApi)
}

/**
 * The user for whom the platform is asked. Offline mode gives up his requests, those that are still to come, too: they
 * would have no token, and the platform's refusal would look like the end of his session.
 */
export function signedInUser({ rootState }: Pick<Context<'Contents'>, 'rootState'>): User {
  const { currentUser, authenticationState } = rootState.Authentication
  if (!currentUser) {
    log.error('[Contents][A] No authenticated user')
    throw new Error('User not authenticated')
  }
  if (authenticationState !== AuthentState.Connected) throw new GivenUp()
  return currentUser
}

/** The user, if he is connected and the video is his. The player recognises the errors by their messages. */
export function connectedOwner(
  { rootState }: Pick<Context<'Contents'>, 'rootState'>,
  video: Video,
  wish: 'get license' | 'renew license' | 'renew video',
): User {
  const { currentUser, authenticationState } = rootState.Authentication
  const refuse = (reason: string): never => {
    throw new Error(`Cannot ${wish}, ${reason}`)
  }
  if (!currentUser) return refuse('user is not authenticated')
  if (authenticationState !== AuthentState.Connected) return refuse('authentication state is not connected')
  if (video.householdId !== currentUser.householdId) return refuse('video does not belong to current user')
  return currentUser
}

/**
 * Lets `use` have what the platform gives for a download. That opens a play session, which is released afterwards unless
 * `use` has called `keep`, and at once when the answer arrives after the user has left, or after `signal` has aborted.
 */
export async function withPlayableInfo<Result>(
  context: Pick<Context<'Contents'>, 'rootState'>,
  video: Video,
  permanent: boolean,
  use: (info: PlayableInfo, keep: () => void) => Promise<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  const user = signedInUser(context)
  const mode = permanent ? getDeliveryModeForDigitalCopy(RemoteService.config) : DELIVERY_MODE.DOWNLOAD
  const scheduler = VideoReleaseSessionScheduler.getInstance()
  const release = (playSessionId: string) => void scheduler.releaseAfter(playSessionId, user, async () => {})
  const answer = getPlaybackApi().getContentDownloadInfo(video, user, mode, release)
  const info = await whileWanted(signal, answer, ({ playSessionId }) => release(playSessionId ?? ''))
  return scheduler.releaseAfter(info.playSessionId ?? '', user, (keep) => use(info, keep))
}

function configured<Client>(client: Client | undefined): Client {
  if (!client) throw new Error('The configuration names no platform')
  return client
}
