/*
 * Fetches the user's whole library from the platform and merges it with the titles already in the
 * state, which it replaces in one commit. `fetchVYK` drives this: it waits for the answer and for
 * the caller's `after`, lets `join` merge and commit, and hands what has changed to
 * `updateRecords`. When the fetch fails, the error is either announced as the end of the session
 * or explained in a message, which can lead to a next step such as going offline, and the caller
 * gets the error in both cases.
 */
import { i18n } from '@/i18n'
import { Events } from '@/renderer/events'
import type { Session } from '@/renderer/model/authentication/Session'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import { nextTurn } from '@/renderer/utils/turns'
import { inSession } from '../../session-bound'
import { announce, endsSession } from '../../session-errors'
import type { ActionsOf, Context } from '../../tables'
import { refusalOf, type Refusal } from '../library-refusals'
import { collectionsOf } from '../local-videos'
import { joinSeasons, mergeCategories, mergeCollections } from '../merge-collections'
import { mergeVideos } from '../merge-videos'
import { keepUnchanged } from '../unchanged'
import { getApi, signedInUser } from './platform-access'
import { isUnderWay } from './under-way'
import { updateRecords, type Outdated } from './update-records'

export const platformActions: ActionsOf<'Contents', 'fetchVYK'> = {
  async fetchVYK(context, { offline, after } = {}) {
    log.info('[Contents][A] fetchVYK')
    const user = context.rootState.Authentication.currentUser
    if (!user) log.error('[Contents][A] No authenticated user, display only digital copies')
    // With no platform to ask, the action is only as long as `after`, and a failure of `after`
    // reaches the caller.
    if (!user?.mayUsePlatform || offline) return void (await after)

    // Read now, since the stored titles take their place before `after` settles.
    const earlier = context.state.videos
    const start = performance.now()
    const elapsed = () => Math.round(performance.now() - start)
    try {
      const answer = getApi().getAllContents(user)
      // `join` merges into what the state holds at that moment, so `after` must have settled
      // first. A failed answer is thrown by the next line, hence also not before `after` has
      // settled; a failure of `after` itself is ignored here.
      await Promise.allSettled([answer, after])
      const listed = await answer
      log.info('time for getApi().getAllContents ', elapsed())
      listed.videos = await keepUnchanged(listed.videos, earlier)
      await nextTurn()
      // Not awaited: the library is complete in the state, and storing records and images takes long.
      void updateRecords(context, join(context, listed))
      log.info('time for fetch vyk ', elapsed())
      // Lets the screens show the library before the caller goes on.
      await nextTurn()
    } catch (error) {
      if (endsSession(error)) announce(error)
      else explain(context, error).catch((failure: unknown) => log.error(failure))
      throw error
    }
  },
}

const mergeOfflineAndVYKContents: typeof mergeCollections = (known, listed) => {
  log.info('[Contents][A] mergeOfflineAndVYKContents ', known.length, listed.length)
  return mergeCollections(known, listed)
}

/** Replaces the state's titles in one commit, so that the screens are not updated for each title. */
function join({ state, commit }: Context<'Contents'>, listed: ContentStore): Outdated {
  log.info('[Contents][A] mergeOfflineAndVYKVideos ', state.videos.length, listed.videos.length)
  // The merge starts from the state as it is now, not from `earlier`, and is told through
  // `isUnderWay` which videos are being worked on.
  const { videos, changes } = mergeVideos(state.videos, listed.videos, isUnderWay)
  const downloaded = videos.filter((video) => video.isOffline)
  // Only the collections of downloaded videos are carried over from the state. The others have to
  // come from the new listing.
  const known = collectionsOf(downloaded, state)
  const seasons = mergeOfflineAndVYKContents(known.seasons, listed.seasons)
  const series = mergeOfflineAndVYKContents(known.series, listed.series)
  const packs = mergeOfflineAndVYKContents(known.packs, listed.packs)
  const moved = joinSeasons(downloaded, seasons.collections)

  const contents = new ContentStore(videos, seasons.collections, series.collections, packs.collections)
  contents.categories = mergeCategories(state.categories, listed.categories, downloaded)
  commit('setAllContents', contents)
  commit('setIsListed', true)
  // The records to be stored again: the videos that the merge changed, and those that
  // `joinSeasons` returned, whose images need not be loaded anew.
  return {
    videos: [...changes, ...moved.map((video) => ({ video, reloadImages: false }))],
    categories: listed.categories,
    seasons: seasons.refreshed,
    series: series.refreshed,
    packs: packs.refreshed,
  }
}

/** The session in which the message is open: a refresh behind it would fail in the same way, and show it twice. */
let told: Session | undefined

/** Not awaited by `fetchVYK`: the titles on this machine are shown behind the open message. */
async function explain(context: Context<'Contents'>, error: unknown): Promise<void> {
  const { session } = context.rootState.Authentication
  // Leaves out the next step as well, since the call that opened the message will take it.
  if (told === session) return
  told = session
  const { texts, isError, next } = refusalOf(error)
  try {
    if (texts.length) {
      const message = { content: texts.map((text) => i18n.t(text)).join(''), html: true }
      const messages = MessageOverlayService.getInstance()
      await inSession(context, isError ? messages.alertOnce(message) : messages.warn(message))
    }
  } finally {
    // Another session can have put itself here meanwhile. If A's message ends after B has opened
    // one, `told` is B, and clearing it would let B's message appear a second time.
    if (told === session) told = undefined
  }
  // Reached once the message is closed, or at once if there are no texts. If waiting for the
  // message fails, the step is not taken.
  if (next) await follow(context, next)
}

async function follow(context: Context<'Contents'>, next: NonNullable<Refusal['next']>): Promise<void> {
  if (next === 'goOffline') {
    await context.dispatch('Authentication/goOffline', undefined, { root: true })
    return
  }
  // A failed registration throws here, so no refresh is requested. After a success, or once the
  // country is marked as not allowed, the event asks for the library again; going offline has
  // returned before that.
  if (next === 'register') await getApi().registerUser(signedInUser(context))
  else context.commit('Authentication/setInAllowedCountry', false, { root: true })
  bus.$emit(Events.REFRESH_VIDEO)
}
