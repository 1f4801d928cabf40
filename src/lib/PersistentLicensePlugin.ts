import type { PersistentConfig } from '@/harbex/api/HarbexFrontEnd'
import type { SessionRecord } from '@/harbex/api/messages'
import { createLogger } from '@/log'
import { fromBase64, toBase64 } from './base64'
import { browserKeySystems, KeySystem } from './licences/key-system'
import { postLicenceRequest } from './licences/licence-request'
import type { LicenceSession } from './licences/licence-session'
import { causeOf, EngineError } from './errors'

export interface LicenceInfo {
  /** "expired" when the module has no readable licence under the id. */
  status: 'expired' | ''
  expirationDate: number
}

/** A failed operation. Its `error` also survives as JSON, and holds neither headers nor licences. */
export class LicenceFailure extends Error {
  readonly error: { code: number; message: string }

  constructor(cause: unknown) {
    const message = cause instanceof EngineError ? cause.message : causeOf(cause)
    super(message, { cause })
    this.error = { code: cause instanceof EngineError ? cause.code : 8000, message }
  }
}

const TAG = '[PERSISTENT_LICENSE]'

/** Time limits in ms. A hanging creation would keep its place among the downloads for ever. */
const CREATION_LIMIT = 30_000
const SHORT_LIMIT = 10_000

/** Milliseconds that an opened session may take to report its keys. */
const STATUSES_LIMIT = 2000
const CLOSING_DELAY = 100

/** In the text of a failed load: no licence under the id, or one that an updated module cannot read. */
const UNREADABLE = ['Invalid Session ID', 'InvalidStateError', 'TypeError', 'UnknownError']

const accessTo = (contentType: string): MediaKeySystemConfiguration => ({
  initDataTypes: ['cenc'],
  ...(contentType.startsWith('audio')
    ? { audioCapabilities: [{ contentType, robustness: 'SW_SECURE_CRYPTO' }] }
    : { videoCapabilities: [{ contentType, robustness: 'SW_SECURE_DECODE' }] }),
  persistentState: 'required',
  sessionTypes: ['persistent-license'],
})
const videoAccess = accessTo('video/mp4;codecs="avc1.640015"')

/** Gets, reads and removes the licences by which downloaded titles play without a network. */
export class PersistentLicensePlugin {
  /** Replaceable, to use another decryption module than the browser's. */
  static requestKeySystemAccess = browserKeySystems

  /** Where the operator's service certificate is. */
  static serverCertificateUrl: string | undefined

  /** The window replaces it with its own logger. */
  static log = createLogger(({ level, text }) => console[level](text))

  /** Base64; empty until it could be fetched. */
  private static _serverCertificate = ''

  /** Resolves once the session is closed again, so that playback can open it at once. */
  static async createPersistentSession(config: PersistentConfig): Promise<SessionRecord> {
    this.log.debug(TAG, 'Creating a persistent session')
    const { pssh, serverURL, httpRequestHeaders: headers } = config
    const create = async (signal: AbortSignal) => {
      if (!pssh) throw new EngineError(6010, 'The title names no key to ask a licence for')
      const certificate = await this.getServerCertificate()
      const keySystem = await this.selectKeySystem()
      if (certificate) {
        await keySystem.setServerCertificate(fromBase64(certificate)).catch((error: unknown) => {
          this._serverCertificate = ''
          throw error
        })
      }
      const session = await keySystem.createSession('persistent-license', fromBase64(pssh), (body) =>
        postLicenceRequest(serverURL, { headers, body, allowCrossSiteCredentials: false }, signal),
      )
      const record = recordOf(session)
      await session.close()
      return record
    }
    return within(CREATION_LIMIT, create).catch(fail)
  }

  /**
   * A licence that cannot be opened or removed must not keep its download on the disk, so that failure is returned, not
   * thrown. Rejects only without a decryption module.
   */
  static async removePersistentSession({ sessionId }: SessionRecord): Promise<string | LicenceFailure> {
    this.log.debug(TAG, 'Removing the persistent session', sessionId)
    const keySystem = await this.selectKeySystem().catch(fail)
    let step = 'load'
    const remove = async () => {
      const session = await keySystem.loadSession(sessionId)
      step = 'remove'
      await session.remove()
      return sessionId
    }
    return within(SHORT_LIMIT, remove).catch((error: unknown) => {
      const failure = new LicenceFailure(error)
      this.log.warn(TAG, `Failed to ${step} session ${sessionId}: ${failure.message}`)
      return failure
    })
  }

  static async getLicenseInfo(sessionId: string): Promise<LicenceInfo> {
    this.log.debug(TAG, 'Reading the licence of session', sessionId)
    const read = async (): Promise<LicenceInfo> => {
      const keySystem = await this.selectKeySystem()
      const session = await keySystem.loadSession(sessionId)
      await statusesOf(session)
      const { expirationDate } = recordOf(session)
      await session.close()
      return { status: '', expirationDate }
    }
    return within(SHORT_LIMIT, read).catch((error) => {
      if (error.code === 6005 && UNREADABLE.some((text) => error.message.includes(text))) {
        this.log.debug(TAG, error.message)
        return { status: 'expired', expirationDate: 0 }
      }
      return fail(error)
    })
  }

  /**
   * Which of these content types play with a stored licence: the module decodes fewer than the browser. All of them when
   * the module refuses even the most common one: then the licence's own failure tells why.
   */
  static async findDecryptable(contentTypes: string[]): Promise<string[]> {
    const takes = (configuration: MediaKeySystemConfiguration) =>
      this.requestKeySystemAccess('com.widevine.alpha', [configuration]).then(
        () => true,
        () => false,
      )
    const find = async () => {
      if (contentTypes.length === 0 || !(await takes(videoAccess))) return contentTypes
      const taken = await Promise.all(contentTypes.map((type) => takes(accessTo(type))))
      return contentTypes.filter((_, i) => taken[i])
    }
    return within(SHORT_LIMIT, find).catch(() => contentTypes)
  }

  /** Base64 of the operator's service certificate. Empty when it cannot be had: the module then asks for it itself. */
  static async getServerCertificate(): Promise<string> {
    if (this._serverCertificate) return this._serverCertificate
    try {
      const address = this.serverCertificateUrl
      if (!address) throw new Error('The configuration has no address for it')
      const answer = await fetch(address, { signal: AbortSignal.timeout(SHORT_LIMIT) })
      if (!answer.ok) throw new Error(`HTTP status ${answer.status}`)
      this._serverCertificate = toBase64(new Uint8Array(await answer.arrayBuffer()))
    } catch (error) {
      this.log.error(TAG, 'The service certificate cannot be fetched.', causeOf(error))
    }
    return this._serverCertificate
  }

  private static selectKeySystem(): Promise<KeySystem> {
    return KeySystem.open(this.requestKeySystemAccess, 'com.widevine.alpha', videoAccess)
  }
}

/**
 * `sessionId` is empty unless a key is usable or expired. `expirationDate` is -1 without such a key, and not a number
 * for a licence without end.
 */
function recordOf(session: LicenceSession): SessionRecord {
  const record: SessionRecord = { sessionId: '', expirationDate: -1 }
  for (const status of session.statuses) {
    PersistentLicensePlugin.log.debug(
      TAG,
      `Key of session ${session.id}: ${status}, until ${session.expiration}`,
    )
    if (status !== 'usable' && status !== 'expired') continue
    record.sessionId = session.id
    // 0 is an end that the module does not know: the licence then counts as ended.
    record.expirationDate = session.expiration === 0 ? Date.now() - 1000 : session.expiration
  }
  return record
}

/** Waits until the opened session has reported its keys, but no longer than `STATUSES_LIMIT`. */
async function statusesOf(session: LicenceSession): Promise<void> {
  if (session.statuses.length === 0) {
    await new Promise<void>((resolve) => {
      const limit = setTimeout(resolve, STATUSES_LIMIT)
      session.onStatuses = () => {
        clearTimeout(limit)
        resolve()
      }
    })
  }
  if (session.statuses.length > 0) await new Promise((resolve) => setTimeout(resolve, CLOSING_DELAY))
}

async function within<Result>(ms: number, act: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
  const limit = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      reject(new EngineError(1003, `No answer within ${ms / 1000} s`))
      limit.abort()
    }, ms)
  })
  return Promise.race([act(limit.signal), tooLate]).finally(() => clearTimeout(timer))
}

/** What the log says in front of a failure, by the step that failed. */
const logLabels: Readonly<Record<number, string>> = {
  6001: 'KEY_SYSTEM_SELECTED',
  6002: 'KEY_SYSTEM_SELECTED',
  6004: 'GET_SERVER_CERTIFICATE',
  6010: 'GET_SERVER_CERTIFICATE',
}

function fail(cause: unknown): never {
  const failure = new LicenceFailure(cause)
  PersistentLicensePlugin.log.error(
    TAG,
    `${logLabels[failure.error.code] ?? 'ERROR'}: ${JSON.stringify(failure)}`,
  )
  throw failure
}
