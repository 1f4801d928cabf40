/** The application's configuration, as both processes read it, and the check of its file's content. */

type Kinds = { text: string; number: number; flag: boolean; texts: string[] }
type Kind = keyof Kinds

/** What the file can hold; `docs/configuration.md` explains each key. A reader of one that is absent uses its default. */
export const sections = {
  APP: {
    APPID: 'text',
    UPDATE_SERVER: 'text',
    UPDATE_CHANNEL: 'text',
    SCHEME: 'text',
    PLATFORM: 'text',
    DEVTOOLS: 'flag',
    PORTAL_PATTERNS: 'texts',
  },
  HARBEX: {
    USE_HEAD: 'flag',
    NO_CACHE: 'flag',
    MAX_ERRORS_DOWNLOAD_RETRY: 'number',
    MAX_INTERNET_ERRORS_DOWNLOAD_CHUNK_RETRY: 'number',
    MAX_ERRORS_DOWNLOAD_CHUNK_RETRY: 'number',
    RETRY_TIMEOUT: 'number',
    NUMBER_OF_MANIFESTS_IN_PARALLEL: 'number',
  },
  QUORIX: { URL: 'text', LOGOUT: 'text', SERVICE: 'text', SDK_URL: 'text' },
  TVINIT: { URL: 'text', ORIGINID: 'text' },
  TVGATEWAY: { BASEURL: 'text' },
  VYK: {
    PROXY_IMG_URL: 'text',
    URL: 'text',
    ORIGIN: 'text',
    APPFAMILY: 'text',
    VERSION: 'text',
    DISABLE_VYK_LOG: 'flag',
    DATA_MAX_SIZE: 'number',
    MAINTENANCE_HEADER: 'text',
    MAINTENANCE_HEADER_VALUE: 'texts',
    MAINTENANCE_CHECK_INTERVAL: 'number',
  },
  PLAYBACK: { URL: 'text', VERSION: 'text', LICENSE_BASE_URL: 'text', LICENSE_VERSION: 'text' },
  LINK: { VOD_LINK: 'text' },
  DRM: {
    SERVER_CERTIFICATE_URL: 'text',
    RENEW_LICENSE_DAYS: 'number',
    OFFLINE_RENEW_LICENSE_INFORMATION_DAYS: 'number',
  },
  V1: { DIRECTORY: 'text' },
  DOWNLOAD: {
    READY_TO_PLAY_THRESHOLD: 'number',
    SEEKING_EDGE_SECURITY_THRESOLD: 'number',
    DEFAULT_BITRATE: 'number',
    DEFAULT_EPISODE_DURATION: 'number',
    DEFAULT_MOVIE_DURATION: 'number',
    MAXIMUM_QUALITY_BITRATE: 'number',
    MEDIUM_QUALITY_BITRATE: 'number',
    MINIMUM_QUALITY_BITRATE: 'number',
    USE_TEMPORARY_DOWNLOAD_FOR_DIGITAL_COPY: 'flag',
  },
  GUI: {
    REMAINING_TIME_NEARDEND_THRESHOLD_IN_HOURS: 'number',
    REMAINING_TIME_DISPLAY_HOURS_THRESHOLD_IN_HOURS: 'number',
    REMAINING_SELL_LICENSE_END_THRESHOLD_IN_DAYS: 'number',
    SEARCH_AUTOCOMPLETE_MIN: 'number',
    MIN_CONTENTS_TO_DISPLAY_FILTERS: 'number',
    MIN_CONTENTS_TO_DISPLAY_ANCHORS: 'number',
  },
  PLAYER: { ENABLE_AUDIO_3D: 'flag', METRICS_URL: 'text' },
  STATS: { GA_SERVER_URL: 'text', GA_SERVICE_ID: 'text', USER_GID_URL: 'text', DISABLE: 'flag' },
  VIDEO: { QUALITY: 'text' },
} as const satisfies Record<string, Record<string, Kind>>

type Sections = typeof sections
type Section<Keys extends Record<string, Kind>> = { -readonly [Key in keyof Keys]?: Kinds[Keys[Key]] }

export type Configuration = {
  ENV?: string
  APP: Section<Sections['APP']> & { APPID: string; SCHEME: string }
} & { [Name in Exclude<keyof Sections, 'APP'>]?: Section<Sections[Name]> }

/** What stands after the application's name and version on a platform other than the public one. */
export function platformSuffix({ APP }: Configuration): string {
  return APP.PLATFORM && APP.PLATFORM !== 'prod' ? ` - ${APP.PLATFORM}` : ''
}

const kinds: { [Name in Kind]: (value: unknown) => boolean } = {
  text: (value) => typeof value === 'string',
  /** Counts, sizes and times: none is below zero. */
  number: (value) => typeof value === 'number' && value >= 0,
  flag: (value) => typeof value === 'boolean',
  texts: (value) => Array.isArray(value) && value.every(kinds.text),
}

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Checks the parsed content of a configuration file. A value of the wrong kind is left out, so that its reader falls
 * back on its default. `faults` names it, and what nothing reads, such as a misspelt key. Throws when the application
 * could not run with the rest.
 */
export function toConfiguration(content: unknown): { configuration: Configuration; faults: string[] } {
  if (!isObject(content)) throw new Error('the configuration is not an object')
  const configuration = structuredClone(content)
  const faults: string[] = []
  const nameUnknown = (prefix: string, keys: object, known: object) => {
    for (const key of Object.keys(keys)) if (!(key in known)) faults.push(`${prefix}${key} is no known key`)
  }

  nameUnknown('', configuration, { ENV: 'text', ...sections })
  if ('ENV' in configuration && !kinds.text(configuration['ENV'])) {
    delete configuration['ENV']
    faults.push('ENV is not a text, its default holds')
  }
  for (const [name, keys] of Object.entries(sections)) {
    const section = configuration[name]
    if (section === undefined) continue
    if (!isObject(section)) {
      delete configuration[name]
      faults.push(`${name} is not an object, its defaults hold`)
      continue
    }
    nameUnknown(`${name}.`, section, keys)
    for (const [key, kind] of Object.entries(keys)) {
      if (section[key] === undefined || kinds[kind](section[key])) continue
      delete section[key]
      faults.push(`${name}.${key} is not of the kind "${kind}", its default holds`)
    }
  }

  const app = configuration['APP'] as Partial<Configuration['APP']> | undefined
  if (!app?.APPID) throw new Error('the configuration lacks APP.APPID')
  if (!app.SCHEME || !/^[a-z][a-z\d+.-]*$/i.test(app.SCHEME)) {
    throw new Error('the configuration lacks a link scheme in APP.SCHEME')
  }
  return { configuration: configuration as Configuration, faults }
}
