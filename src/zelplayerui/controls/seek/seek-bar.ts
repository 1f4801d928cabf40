import { computed, onMounted, onScopeDispose, ref, watch } from 'vue'
import { timeToText } from '@/brisol'
import { useBus, useCoreService } from '../../CoreService'
import { SeekOrigin } from '../../enumerations'
import { UserEvents, ZelPlayerUiEvents } from '../../events'
import { placeAfter, placeOf, timeAt } from './target-time'

/** Milliseconds for which the target stays in sight after a seek. */
const AFTERGLOW = 400

/** Which way an arrow moves the bar. */
const directions: Record<string, number> = { ArrowRight: 1, ArrowUp: 1, ArrowLeft: -1, ArrowDown: -1 }

/** The movements of the seek bar: dragged, stepped by keys, or moved by quick seeks. */
export function useSeekBar() {
  const { playerStore, contentStore, playerService, seekService, configStore, bus } = useCoreService()

  /** In percent. */
  const place = ref(0)
  /** In seconds; shown above the bar. */
  const target = ref<number>()
  const hasInput = ref(false)
  let isKeyHeld = false
  /** The bar has paused the film, and has to resume it. */
  let hasPaused = false

  const duration = computed(() => playerStore.duration)
  /** A recording that is still being made can only be played up to now: in percent of the length it is going to have. */
  const recorded = computed(() => {
    const { recordingLength } = contentStore
    return recordingLength && Math.min(100, (100 * duration.value) / recordingLength)
  })

  /** The playing film moves the bar only while no drag, key or quick seek does. */
  function follow() {
    if (!hasInput.value && seekService.target === undefined) {
      place.value = placeOf(playerStore.currentTime, duration.value)
    }
  }
  onMounted(follow)
  watch(() => [playerStore.currentTime, playerStore.duration], follow)

  const seek = () => seekService.seek(timeAt(place.value, duration.value))

  function onInput(value: number) {
    place.value = value
    hasInput.value = true
    if (playerStore.canSeekPreview) {
      if (!playerService.isPaused()) {
        hasPaused = true
        playerService.pause()
      }
      seek()
    }
    target.value = timeAt(value, duration.value)
    bus.emit(UserEvents.DRAGGING_TIMELINE, { seekOrigin: SeekOrigin.DRAG, value })
  }

  async function onChange(value: number) {
    if (seekService.target !== undefined || isKeyHeld) return
    const seekOrigin = hasInput.value ? SeekOrigin.DRAG : SeekOrigin.CLICK
    place.value = value
    hasInput.value = false
    seek()
    bus.emit(UserEvents.SEEK_TIMELINE, { value, seekOrigin })
    if (!seekService.isHere) hideTarget()
    if (!hasPaused) return
    hasPaused = false
    // If the browser refuses to play, the end of the next movement tries again.
    await playerService.play().catch(() => (hasPaused = true))
  }

  /** A held arrow moves the bar, and seeks once it is let go. */
  function onKey(event: KeyboardEvent) {
    const direction = directions[event.key]
    if (!direction) return
    if (event.type === 'keyup') return letGo()
    // The browser would move the slider by its own step, not by a quick seek.
    event.preventDefault()
    isKeyHeld = true
    if (!playerStore.isSeekable) return
    onInput(placeAfter(place.value, direction * configStore.quickSeek, duration.value))
  }

  /** Also called when the bar loses the focus, because it gets no `keyup` then. */
  function letGo() {
    if (!isKeyHeld) return
    isKeyHeld = false
    void onChange(place.value)
  }

  // `sync`, because a single quick seek sets and clears `target` before anything is drawn.
  watch(
    () => seekService.target,
    (time) => {
      if (time !== undefined) {
        place.value = placeOf(time, duration.value)
        target.value = time
      } else if (!seekService.isHere) hideTarget()
    },
    { flush: 'sync' },
  )

  let afterglow: ReturnType<typeof setTimeout> | undefined
  function hideTarget() {
    clearTimeout(afterglow)
    afterglow = setTimeout(() => {
      if (!hasInput.value && seekService.target === undefined) target.value = undefined
    }, AFTERGLOW)
  }
  useBus(ZelPlayerUiEvents.PLAYER_SEEKED, hideTarget)
  onScopeDispose(() => clearTimeout(afterglow))

  return {
    place,
    target,
    recorded,
    spoken: computed(() =>
      target.value === undefined
        ? undefined
        : `${timeToText(target.value)} sur ${timeToText(contentStore.recordingLength ?? duration.value)}`,
    ),
    onInput,
    onChange,
    onKey,
    letGo,
  }
}
