import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { Logger } from '@/log'
import type { SystemKind } from '@/shell/types'

/** Where the operator's previous desktop product kept its files. */
const PRODUCT_FOLDER = 'Talvek Player'
const DEFAULT_SERVICE_FOLDER = 'vod.talvek.example'

/** Identifiers and video folders of the previous generation are named so; letters beyond f occur. */
const IDENTIFIER = /^[a-z\d]{8}-[a-z\d]{4}-[a-z\d]{4}-[a-z\d]{4}-[a-z\d]{12}$/

const refuse = (_level: string, message: string): never => {
  throw new Error(message)
}

type Place = {
  system: SystemKind
  /** The user's folder for the data of all applications. */
  appData: string
  /** The environment's LOCALAPPDATA. */
  localAppData: string | undefined
  /** Folder of the service whose files count. */
  directory: string | undefined
}

/** Looks for what the previous product generation left on this machine. Reads only. */
export class V1MigrationService {
  private readonly serviceFolder: string | undefined

  constructor(
    place: Place,
    private readonly log: Logger,
  ) {
    const base =
      place.system === 'darwin' ? place.appData : place.localAppData || join(dirname(place.appData), 'Local')
    const dataFolder = join(base, PRODUCT_FOLDER, 'Data')
    if (existsSync(dataFolder)) {
      this.serviceFolder = join(dataFolder, place.directory || DEFAULT_SERVICE_FOLDER)
    }
  }

  isInstalled(): boolean {
    return this.serviceFolder !== undefined
  }

  /** The previous generation's identifier; an empty text when it cannot be told. */
  async getUid(): Promise<string> {
    if (!this.serviceFolder) return ''
    try {
      const xml = readFileSync(join(this.serviceFolder, 'pfm.oob'), 'utf8')
      // Loaded only here: few machines have such a file, and otherwise every start would wait for the parser.
      const { DOMParser } = await import('@xmldom/xmldom')
      const root = new DOMParser({ onError: refuse }).parseFromString(xml, 'text/xml').documentElement
      const element = Array.from(root?.childNodes ?? []).find(
        (node) => node.nodeName === 'LocalPlateformeUID',
      )
      const uid = element?.textContent?.toLowerCase() ?? ''
      this.log.info('uid', uid)
      if (!IDENTIFIER.test(uid)) return ''
      this.log.info('V1MigrationService::_getUid - found old UID ', uid)
      return uid
    } catch (error) {
      this.log.error('V1MigrationService::_getUid - Cannot get old UID ', error)
      return ''
    }
  }

  hasVideos(): boolean {
    if (!this.serviceFolder) return false
    try {
      const entries = readdirSync(this.serviceFolder, { withFileTypes: true })
      const videos = entries.filter((entry) => entry.isDirectory() && IDENTIFIER.test(entry.name))
      this.log.info('V1MigrationService::_getDownloadedVideoList - Found videos: ', videos.length)
      return videos.length > 0
    } catch (error) {
      this.log.error(
        'V1MigrationService::_getDownloadedVideoList - Cannot get list of downloaded videos ',
        error,
      )
      return false
    }
  }
}
