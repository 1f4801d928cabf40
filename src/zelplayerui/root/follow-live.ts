import { onScopeDispose, watch } from 'vue'
import type { CoreService } from '../CoreService'
import { ContentEvents, UserEvents } from '../events'
import type { Loading } from './Loading'

/** Milliseconds. */
const KEEP_ALIVE_INTERVAL = 900_000

/** Tells the host of a live service when a programme is over, and regularly that the stream runs. Called in `setup`. */
export function followLive({ contentStore, configStore, bus }: CoreService, loading: Loading): void {
  /** The programme has reached its planned end, by the operator's clock. */
  const isOver = () => {
    const { diffusionDate, duration } = contentStore.content ?? {}
    if (!configStore.isLive || !diffusionDate || !duration) return false
    return contentStore.liveCurrentTime > 1000 * (diffusionDate + duration)
  }
  watch(
    [() => contentStore.content, isOver],
    ([content, over]) => over && bus.emit(ContentEvents.PROGRAM_END, content?.id),
    { flush: 'sync' },
  )

  let keepAlive: ReturnType<typeof setInterval> | undefined
  onScopeDispose(() => clearInterval(keepAlive))
  loading.onStarting = () => {
    clearInterval(keepAlive)
    if (!configStore.isLive) return
    keepAlive = setInterval(() => bus.emit(UserEvents.KEEP_ALIVE), KEEP_ALIVE_INTERVAL)
  }
}
