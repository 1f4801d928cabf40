import { log } from '@/renderer/utils/log'
import type { GettersOf } from '../tables'

type Getters = GettersOf<'Contents'>
type Getter = (...given: never[]) => unknown

/** Those that search the library, and whose answers decide what is downloaded, shown and saved. */
const searches: ReadonlySet<string> = new Set<keyof Getters>([
  'getAllVideos',
  'getAllSeries',
  'getAllContents',
  'getOfflineContents',
  'getEpisodes',
  'getOfflineVideos',
  'getResumableOfflineVideos',
  'getDownloadStartedVideos',
  'getCreatingOrCreatedVideos',
  'getPausableVideos',
  'getQueuedVideos',
  'getChoosingQualityVideos',
  'getBackupVideos',
  'getPendingBackupVideos',
  'getFinishedBackupVideos',
  'getFinishedBackupVideosLength',
  'getDoneBackupVideosLength',
])

/** The same getters; a search leaves a line in the log each time it is made. */
export function withLines(getters: Getters): Getters {
  const logged = Object.entries<Getter>(getters)
    .filter(([name]) => searches.has(name))
    .map(([name, getter]) => [name, withLine(name, getter)])
  return { ...getters, ...Object.fromEntries(logged) }
}

function withLine(name: string, getter: Getter): Getter {
  const line = () => log.debug(`[Contents][G] ${name}`)
  return (...given) => {
    const found = getter(...given)
    if (typeof found !== 'function') {
      line()
      return found
    }
    return (...choice: unknown[]) => {
      line()
      return found(...choice) as unknown
    }
  }
}
