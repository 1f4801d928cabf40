import { join } from 'node:path'
import type { Configuration } from '@/configuration'
import type { UserSettings } from '@/harbex/harbexIndex'

/** The engine has its own default for a key that the configuration lacks, but for `useHeadRequests` and `noCache`. */
export function engineSettings(userData: string, section: Configuration['HARBEX']): UserSettings {
  return {
    appDir: join(userData, 'harbex'),
    numberOfManifestsInParallel: section?.NUMBER_OF_MANIFESTS_IN_PARALLEL,
    useHeadRequests: section?.USE_HEAD ?? true,
    noCache: section ? (section.NO_CACHE ?? true) : undefined,
    MAX_ERRORS_DOWNLOAD_RETRY: section?.MAX_ERRORS_DOWNLOAD_RETRY,
    MAX_INTERNET_ERRORS_DOWNLOAD_CHUNK_RETRY: section?.MAX_INTERNET_ERRORS_DOWNLOAD_CHUNK_RETRY,
    MAX_ERRORS_DOWNLOAD_CHUNK_RETRY: section?.MAX_ERRORS_DOWNLOAD_CHUNK_RETRY,
    times: { RETRY_TIMEOUT: section?.RETRY_TIMEOUT },
    stopOnError: true,
  }
}
