import { computed, onMounted, onScopeDispose, ref, watch } from 'vue'
import { timeToText } from '@/brisol'
import { useBus, useCoreService } from '../../CoreService'
import { CastState, SeekOrigin } from '../../enumerations'
import { BusEvents, UserEvents, ZelPlayerUiEvents } from '../../events'
import { placeAfter, placeOf, timeAt } from './target-time'

/** Milliseconds for which the target stays in sight after a seek. */
const AFTERGLOW = 400

/** The movements of the seek bar: dragged, stepped by keys, or moved by quick seeks that add up to one. */
export function useSeekBar() {
  const { playerStore, playerService, configStore, bus } = useCoreService()

  /** In percent. */
  const place = ref(0)
  /** The target, in sight above the bar. */
  const target = ref<number>()
  const hasInput = ref(false)
  const isQuickSeeking = ref(false)
  const isKeyHeld = ref(false)
  /** The bar has paused the film, and lets it go on. */
  let hasPaused = false

  const duration = computed(() => playerStore.duration)
  const isSeekable = () => playerStore.canSeek && Number.isFinite(duration.value) && duration.value > 0

  /** The playing film moves the bar only while nobody else does. */
  function follow() {
    if (!hasInput.value && !isQuickSeeking.value)
      place.value = placeOf(playerStore.currentTime, duration.value)
  }
  onMounted(follow)
  watch(() => [playerStore.currentTime, playerStore.duration], follow)

  function seek() {
    if (!isSeekable() || configStore.castState === CastState.CONNECTED) return
    playerService.seek(timeAt(place.value, duration.value))
  }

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
    if (isQuickSeeking.value || isKeyHeld.value) return
    const seekOrigin = hasInput.value ? SeekOrigin.DRAG : SeekOrigin.CLICK
    place.value = value
    hasInput.value = false
    seek()
    bus.emit(UserEvents.SEEK_TIMELINE, { value, seekOrigin })
    if (!hasPaused) return
    hasPaused = false
    // Refused, it is tried again after the next movement.
    await playerService.play().catch(() => (hasPaused = true))
  }

  /** A held arrow moves the bar, and seeks once it is let go. */
  function onKey(event: KeyboardEvent) {
    if (!event.key.startsWith('Arrow')) return
    if (event.type === 'keydown') isKeyHeld.value = true
    else letGo()
  }

  /** Also when the focus goes: the key's end would not be heard any more. */
  function letGo() {
    if (!isKeyHeld.value) return
    isKeyHeld.value = false
    void onChange(place.value)
  }

  useBus(BusEvents.QUICKSEEK, (request) => {
    if (isSeekable()) {
      isQuickSeeking.value = true
      place.value = placeAfter(place.value, request.forward ? request.value : -request.value, duration.value)
      target.value = timeAt(place.value, duration.value)
    }
    bus.emit(UserEvents.SEEK_QUICK, request)
  })
  useBus(BusEvents.QUICKSEEKEND, () => {
    if (isQuickSeeking.value) seek()
    isQuickSeeking.value = false
  })

  let afterglow: ReturnType<typeof setTimeout> | undefined
  useBus(ZelPlayerUiEvents.PLAYER_SEEKED, () => {
    clearTimeout(afterglow)
    afterglow = setTimeout(() => {
      if (!hasInput.value && !isQuickSeeking.value) target.value = undefined
    }, AFTERGLOW)
  })
  onScopeDispose(() => clearTimeout(afterglow))

  return {
    place,
    target,
    /** Ten seconds for a key, fine for the pointer. */
    step: computed(() => (isKeyHeld.value && isSeekable() ? 1000 / duration.value : 0.01)),
    spoken: computed(() =>
      target.value === undefined
        ? undefined
        : `${timeToText(target.value)} sur ${timeToText(duration.value)}`,
    ),
    onInput,
    onChange,
    onKey,
    letGo,
  }
}
