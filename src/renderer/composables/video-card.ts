/** Binds the rules of a video's card to the store: every card and row of a video uses it. */
import { computed, ref, type UnwrapNestedRefs } from 'vue'
import { i18n } from '@/i18n'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import { ModalPopinService } from '@/renderer/services/ModalPopinService'
import { useStore } from '@/renderer/store/use-store'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import { escapeMarkup } from '@/renderer/utils/markup'
import { type CardAction, removalQuestion, videoCard } from './card-rules'
import { useConnection, useFreeze } from './connection'
import { timeLeft } from './countdown'
import { librarySettings } from './library-settings'

/** Follows the video that `current` gives. Two cards of the same video have flags of their own. */
export function useVideoCard(current: () => Video) {
  const store = useStore()
  const connection = useConnection()
  const isFrozen = useFreeze()
  const { readyToPlayThreshold, firstDay } = librarySettings()
  // These flags belong to one call and not to the video in the store. `isPausing` and `isResuming`
  // only hold back a second request, while `isRemoving` is also handed to the card's rules.
  const isPausing = ref(false)
  const isResuming = ref(false)
  const isRemoving = ref(false)

  // Worked out again when the video or a flag it read changes. A video that isn't rented gets a
  // remaining time of 0, so `timeLeft` never sees its `maxWatchingDate`.
  const card = computed(() => {
    const video = current()
    return videoCard(video, {
      ...connection,
      readyToPlayThreshold,
      firstDay,
      isRemoving: isRemoving.value,
      remainingTime: video.isRent ? timeLeft(video.maxWatchingDate, firstDay) : 0,
    })
  })

  // The `Record` type makes a new `CardAction` fail to compile until it has a function here.
  // `void` drops the promises of pause and resume, which handle failures themselves.
  const actions: Record<CardAction, () => void> = {
    chooseQuality: onChooseQuality,
    pause: () => void onPauseDownload(),
    resume: () => void onResumeDownload(),
    remove: onRemove,
    giveUpReplacement: onGiveUpReplacement,
  }
  const actionMenu = computed(() =>
    card.value.menu.map(({ id, label, action }) => ({ id, label, callback: actions[action] })),
  )

  function onProgressClick() {
    const { ring } = card.value
    // A card without a ring ignores the click. Otherwise the rules name the action, so ring and
    // menu share the same functions.
    if (ring) actions[ring.action]()
  }

  function onChooseQuality() {
    // The event carries a list of videos, hence the array around a single one.
    bus.$emit(Events.VIDEO_CHOOSE_QUALITY, [current()])
  }

  /** The action has logged its failure. */
  async function onPauseDownload() {
    // No `await` stands between this test and raising the flag, so a second click in the same
    // instant already finds it raised.
    if (isPausing.value || isResuming.value) return
    const video = current()
    isPausing.value = true
    log.info('onPauseDownload id= ', video.id)
    // The failure is swallowed here so that the next line still runs. Otherwise the flag would
    // stay up and block every later pause and resume from this card.
    await store.dispatch('Contents/pause', { video }).catch(() => undefined)
    isPausing.value = false
  }

  async function onResumeDownload() {
    const video = current()
    log.info('onResumeDownload id= ', video.id)
    // Tested before the flag is raised, so leaving here has nothing to undo.
    if (connection.isOffline) return log.info('cannot resume in offline mode')
    if (isPausing.value || isResuming.value) return
    isResuming.value = true
    await store.dispatch('Contents/resume', { video }).catch(() => undefined)
    isResuming.value = false
  }

  function onRemove() {
    // Nothing is dispatched until OK is pressed. The question is worded from the connection and
    // freeze as they are when the popin opens.
    ModalPopinService.getInstance().popin({
      title: i18n.t('REMOVE_POPIN_TITLE'),
      html: true,
      content: removalQuestion(current(), connection, isFrozen()),
      button1: { label: i18n.t('OK'), cb: () => void remove() },
      button2: { label: i18n.t('CANCEL') },
    })
  }

  async function remove() {
    const video = current()
    bus.$emit(Events.VIDEO_REMOVE, video)
    // `VIDEO_REMOVED` follows only a removal that succeeded. After a failure, listeners have heard
    // `VIDEO_REMOVE` alone.
    if (await takeAway(store.dispatch('Contents/remove', { video }))) bus.$emit(Events.VIDEO_REMOVED, video)
  }

  function onGiveUpReplacement() {
    const video = current()
    // The content is shown as HTML, so the title is escaped before it goes into the sentence.
    ModalPopinService.getInstance().popin({
      title: i18n.t('GIVE_UP_REPLACEMENT_TITLE'),
      html: true,
      content: i18n.t('GIVE_UP_REPLACEMENT', { VIDEO: escapeMarkup(video.title) }),
      button1: {
        label: i18n.t('OK'),
        cb: () => void takeAway(store.dispatch('Contents/giveUpReplacement', { video })),
      },
      button2: { label: i18n.t('CANCEL') },
    })
  }

  /** Whether it succeeded. After a failure the download is still there, and its controls come back. */
  async function takeAway(removal: Promise<void>): Promise<boolean> {
    isRemoving.value = true
    // Both outcomes become a boolean, so this promise doesn't reject and callers may drop it with
    // `void`.
    const isGone = await removal.then(
      () => true,
      () => false,
    )
    isRemoving.value = false
    return isGone
  }

  function onPlay() {
    const video = current()
    log.info('onPlay id=', video.id)
    if (!card.value.canPlay) return
    // Not awaited: the player opens even if the record of having been played can't be written, and
    // that failure is only logged.
    store
      .dispatch('Contents/setHasBeenPlayed', { id: video.id, hasBeenPlayed: true })
      .catch((error) => log.error(error))
    bus.$emit(Events.VIDEO_PLAY, video)
    bus.$emit(Events.PLAYER_DISPLAY, video.id)
  }

  // Pause and resume aren't handed out: a component reaches them through the ring or the menu, as
  // the card's rules allow.
  return { card, actionMenu, onProgressClick, onChooseQuality, onRemove, onPlay }
}

/** The result of `useVideoCard` as one value, for a component that hands it on. */
export type VideoCardControls = UnwrapNestedRefs<ReturnType<typeof useVideoCard>>
