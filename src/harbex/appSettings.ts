import path from 'node:path'

/** What the application may override, once, when the back end starts. */
export interface UserSettings {
  /** The engine's own folder; everything it keeps lies below, unless a download gets a folder of its own. */
  appDir: string
  settingsName?: string
  publicName?: string
  downloadsName?: string
  offlineDomain?: string
  offlineContentPortStart?: number
  maxOfflineContentPortRange?: number
  numberOfManifestsInParallel?: number
  customManifestIdFolderRegex?: RegExp | string
  openingTagForInvalidCustomManifestIdCharacter?: string
  closingTagForInvalidCustomManifestIdCharacter?: string
  MAX_ERRORS_DOWNLOAD_RETRY?: number
  MAX_INTERNET_ERRORS_DOWNLOAD_CHUNK_RETRY?: number
  MAX_ERRORS_DOWNLOAD_CHUNK_RETRY?: number
  times?: { RETRY_TIMEOUT?: number }
  stopOnError?: boolean
  useHeadRequests?: boolean
  /** Fetches fragments with `cache-control: no-cache`, unless `useHeadRequests` is on. */
  noCache?: boolean
}

function defaults() {
  return {
    downloadingThreadsRules: {
      /** Fragments in flight of a download, by its number of fragments: the first row that is large enough. */
      items: [
        { max: 10, files: 5 },
        { max: 100, files: 10 },
        { max: 1000, files: 30 },
        { max: 100000, files: 50 },
      ],
    },
    /** Retries of a fragment for each kind of file error. */
    MAX_ERRORS_DOWNLOAD_RETRY: 5,
    /** Retries of a fragment after network errors and HTTP error statuses, counted together. */
    MAX_INTERNET_ERRORS_DOWNLOAD_CHUNK_RETRY: 100,
    /** With `useHeadRequests`: retries of the GET after network errors and HTTP error statuses. */
    MAX_ERRORS_DOWNLOAD_CHUNK_RETRY: 5,
    offlineDomain: 'http://127.0.0.1',
    offlineContentPortStart: 3010,
    maxOfflineContentPortRange: 3030,
    /** Downloads that run at once; the others wait as QUEUED. */
    numberOfManifestsInParallel: 2,
    /** One fragment that fails for good stops its whole download. */
    stopOnError: false,
    /** When off, the state of running downloads stays in memory. */
    saveToDisk: true,
    /** Milliseconds. */
    times: {
      /** Silence on the line after which a request has timed out. */
      DOWNLOAD_TIMEOUT: 5000,
      RETRY_TIMEOUT: 5000,
    },
    useHeadRequests: true,
    noCache: false,
    defaultManifestRequestOptions: {
      headers: {
        Accept: '*/*',
        'User-Agent':
          'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0.0.0 Safari/537.36',
      },
      timeout: 5000,
    },
    /** 1 to 50 characters that every file system takes as a folder's name. */
    customManifestIdFolderRegex:
      /^[a-z0-9\u00A0-\uD7FF\uF900-\uFDCF\uFDF0-\uFFEF_-][a-z0-9\u00A0-\uD7FF\uF900-\uFDCF\uFDF0-\uFFEF ,.;'[\]{}!@#$%&*()\-_=+]{0,49}$/i,
    openingTagForInvalidCustomManifestIdCharacter: "<span style='background-color:blue;'>",
    closingTagForInvalidCustomManifestIdCharacter: '</span>',
    appDir: '',
    /** One folder for each download, with its state files. */
    settingsFolder: '',
    publicFolderPath: '',
    /** Where downloads go that are started without a folder of their own. */
    downloadsFolderPath: '',
    /** Also the first path segment of offline links. */
    downloadsName: 'movies',
  }
}

export type EngineSettings = ReturnType<typeof defaults>

const settings = defaults()

/** Taken from the user's settings unless missing, empty or zero. */
const OVERRIDABLE = [
  'downloadsName',
  'offlineDomain',
  'offlineContentPortStart',
  'maxOfflineContentPortRange',
  'numberOfManifestsInParallel',
  'openingTagForInvalidCustomManifestIdCharacter',
  'closingTagForInvalidCustomManifestIdCharacter',
  'MAX_ERRORS_DOWNLOAD_RETRY',
  'MAX_INTERNET_ERRORS_DOWNLOAD_CHUNK_RETRY',
  'MAX_ERRORS_DOWNLOAD_CHUNK_RETRY',
] as const satisfies (keyof UserSettings & keyof EngineSettings)[]

/** The settings of the engine: one object for the process, changed only by `load`. */
export const appSettings = {
  /** Lays the user's settings over the defaults. Call it before any other part of the engine; creates no folder. */
  load(user: UserSettings): void {
    Object.assign(settings, defaults())
    for (const name of OVERRIDABLE) {
      if (user[name]) Object.assign(settings, { [name]: user[name] })
    }
    if (user.customManifestIdFolderRegex) {
      settings.customManifestIdFolderRegex = new RegExp(user.customManifestIdFolderRegex)
    }
    if (user.times?.RETRY_TIMEOUT) settings.times.RETRY_TIMEOUT = user.times.RETRY_TIMEOUT
    settings.stopOnError = user.stopOnError ?? settings.stopOnError
    settings.useHeadRequests = user.useHeadRequests ?? settings.useHeadRequests
    settings.noCache = user.noCache === true || settings.noCache

    const folder = (...parts: string[]) => path.resolve(...parts) + path.sep
    settings.appDir = folder(user.appDir)
    settings.settingsFolder = folder(settings.appDir, user.settingsName || 'settings')
    settings.publicFolderPath = folder(settings.appDir, user.publicName || 'public')
    settings.downloadsFolderPath = folder(settings.publicFolderPath, settings.downloadsName)
  },

  getSettings(): Readonly<EngineSettings> {
    return settings
  },
}
