import { hexToBase64Url, toHex } from './bytes'
import { keyIdsOf } from './init-data'
import { KeyStatuses } from './KeyStatuses'
import { readLicence, writeMessage, type ContentKey, type Licence, type LicenceMessage } from './licence'
import { loadLicence, noteUse, removeLicence, storeLicence } from './licence-store'

export interface SessionOptions {
  /** Its licence outlives the page. */
  persistent: boolean
  /** Version of the module. */
  version: string
  /** The service certificate is known; without it the session asks the licence server for it first. */
  isCertified: () => boolean
  /** Makes a session of the browser's Clear Key system, which decrypts. */
  createClearKeySession: () => MediaKeySession
}

/** The longest wait, in ms, before the licence's end is checked again: timers stand still while the machine sleeps. */
const LOOK_AT_CLOCK = 30_000

/**
 * A licence session with the operations and events of a `MediaKeySession`. The browser's Clear Key session under it
 * holds the keys only while the licence allows their use.
 */
export class StandInSession extends EventTarget {
  sessionId = ''
  expiration = NaN
  keyStatuses = new KeyStatuses()
  readonly closed: Promise<void>

  private resolveClosed!: () => void
  private state: 'new' | 'open' | 'closed' = 'new'
  private wantedKeyIds: string[] = []
  private awaitsCertificate = false
  private licence: Licence | undefined
  private clearKeys: MediaKeySession | undefined
  private release: (() => Promise<void>) | undefined
  private clock: ReturnType<typeof setTimeout> | undefined
  /** What `Date.now() - performance.now()` is at least, however far the machine's clock is set back. */
  private earliestOrigin = -Infinity

  constructor(private readonly options: SessionOptions) {
    super()
    this.closed = new Promise((resolve) => (this.resolveClosed = resolve))
  }

  async generateRequest(initDataType: string, initData: BufferSource): Promise<void> {
    this.begin()
    if (initDataType !== 'cenc') throw new DOMException(`No "${initDataType}" data`, 'NotSupportedError')
    this.wantedKeyIds = keyIdsOf(initData)
    if (this.wantedKeyIds.length === 0) throw new TypeError('The initialisation data names no Widevine key')
    this.sessionId = toHex(crypto.getRandomValues(new Uint8Array(16)))
    this.release = await holdLicence(this.sessionId)
    this.awaitsCertificate = !this.options.isCertified()
    this.send(this.awaitsCertificate ? { type: 'certificate' } : this.licenceRequest)
  }

  /** Opens a stored session; false when there is none. */
  async load(sessionId: string): Promise<boolean> {
    this.begin()
    this.release = await holdLicence(sessionId)
    if (!this.release) throw new DOMException('The session is open elsewhere', 'QuotaExceededError')
    try {
      const licence = await loadLicence(sessionId, this.options.version)
      if (licence) {
        this.sessionId = sessionId
        this.earliestOrigin = licence.lastUse - performance.now()
        await this.apply(licence)
        return true
      }
    } catch (error) {
      await this.close()
      throw error
    }
    await this.close()
    return false
  }

  async update(response: BufferSource): Promise<void> {
    if (this.state !== 'open') throw new DOMException('The session is not open', 'InvalidStateError')
    if (this.awaitsCertificate) {
      this.awaitsCertificate = false
      this.send(this.licenceRequest)
      return
    }
    const licence = readLicence(response)
    if (this.options.persistent) await storeLicence(this.sessionId, this.options.version, licence)
    await this.apply(licence)
  }

  async remove(): Promise<void> {
    if (this.state !== 'open') throw new DOMException('The session is not open', 'InvalidStateError')
    await removeLicence(this.sessionId)
    const keys = this.licence?.keys ?? []
    this.licence = undefined
    clearTimeout(this.clock)
    await this.decryptWith([])
    this.announce(keys.map(({ id }) => [id, 'released']))
  }

  async close(): Promise<void> {
    if (this.state !== 'closed') {
      this.state = 'closed'
      clearTimeout(this.clock)
      await this.decryptWith([])
      await this.release?.()
      this.resolveClosed()
    }
    return this.closed
  }

  private get licenceRequest(): LicenceMessage {
    return { type: 'licence', keyIds: this.wantedKeyIds }
  }

  private begin(): void {
    if (this.state !== 'new') throw new DOMException('The session is in use already', 'InvalidStateError')
    this.state = 'open'
  }

  private send(message: LicenceMessage): void {
    const event = new MediaKeyMessageEvent('message', {
      messageType: 'license-request',
      message: writeMessage(message),
    })
    queueMicrotask(() => this.dispatchEvent(event))
  }

  private async apply(licence: Licence): Promise<void> {
    this.licence = licence
    this.expiration = licence.expires ?? NaN
    const left = licence.expires ? licence.expires - this.now() : Infinity
    const keys = licence.keys.map((key): ContentKey =>
      left <= 0 && key.status === 'usable' ? { ...key, status: 'expired' } : key,
    )
    await this.decryptWith(keys.filter(({ status }) => status === 'usable'))
    if (this.state !== 'open') return
    this.announce(keys.map(({ id, status }) => [id, status]))
    if (left > 0 && left < Infinity) this.watchEnd(licence.expires!)
  }

  private watchEnd(end: number): void {
    clearTimeout(this.clock)
    const look = () => {
      const now = this.now()
      noteUse(this.sessionId, now).catch(() => undefined)
      if (now < end) this.watchEnd(end)
      else void this.apply(this.licence!)
    }
    this.clock = setTimeout(look, Math.min(end - this.now(), LOOK_AT_CLOCK))
  }

  /** Milliseconds since the epoch. A licence that is in use grows older even when the machine's clock is set back. */
  private now(): number {
    this.earliestOrigin = Math.max(this.earliestOrigin, Date.now() - performance.now())
    return this.earliestOrigin + performance.now()
  }

  private announce(statuses: [id: string, status: MediaKeyStatus][]): void {
    this.keyStatuses = new KeyStatuses(statuses)
    queueMicrotask(() => this.dispatchEvent(new Event('keystatuseschange')))
  }

  /** Gives the browser these keys and takes all others away. */
  private async decryptWith(keys: ContentKey[]): Promise<void> {
    const former = this.clearKeys
    this.clearKeys = undefined
    await former?.close()
    if (keys.length === 0 || this.state !== 'open') return
    const session = (this.clearKeys = this.options.createClearKeySession())
    const text = (value: object) => new TextEncoder().encode(JSON.stringify(value))
    const kids = keys.map(({ id }) => hexToBase64Url(id))
    await session.generateRequest('keyids', text({ kids }))
    const set = keys.map(({ key }, i) => ({ kty: 'oct', kid: kids[i], k: hexToBase64Url(key) }))
    await session.update(text({ keys: set, type: 'temporary' }))
  }
}

/**
 * Locks a stored licence for one session, and gives the function that frees it. Gives nothing while another session has
 * the licence, in this window or any other. The browser frees the lock when the page ends.
 */
function holdLicence(sessionId: string): Promise<(() => Promise<void>) | undefined> {
  return new Promise((resolve, reject) => {
    const held = navigator.locks.request(`licence ${sessionId}`, { ifAvailable: true }, (lock) => {
      if (!lock) return resolve(undefined)
      return new Promise<void>((free) =>
        resolve(async () => {
          free()
          await held
        }),
      )
    })
    held.catch(reject)
  })
}
