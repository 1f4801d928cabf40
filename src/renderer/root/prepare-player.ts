import { watch } from 'vue'
import { loadPlayer } from '@/renderer/router/load-player'
import type { WindowStore } from '@/renderer/store/tables'
import type { Unsubscribe } from '@/renderer/utils/subscriptions'

/** Loads the player in a moment of rest, once there is a film to watch: the first one is to begin as soon as the next. */
export function preparePlayer({ getters }: WindowStore): Unsubscribe {
  const isWanted = () =>
    !getters['Contents/isFetching'] &&
    getters['Contents/getOfflineVideos'].some(({ isFinished }) => isFinished)
  return watch(isWanted, (is) => is && requestIdleCallback(() => void loadPlayer()), { immediate: true })
}
