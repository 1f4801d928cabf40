import { watch } from 'vue'
import { loadPlayer } from '@/renderer/router/load-player'
import type { WindowStore } from '@/renderer/store/tables'
import type { Unsubscribe } from '@/renderer/utils/subscriptions'

/** Loads the player while the window is idle and has a film to watch, so that the first film starts without delay. */
export function preparePlayer({ getters }: WindowStore): Unsubscribe {
  const isWanted = () =>
    !getters['Contents/isFetching'] &&
    getters['Contents/getOfflineVideos'].some(({ isFinished }) => isFinished)
  return watch(isWanted, (is) => is && requestIdleCallback(() => void loadPlayer()), { immediate: true })
}
