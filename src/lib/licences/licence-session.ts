import { causeOf, EngineError } from '../errors'

/** Takes a message of the decryption module to the licence server and brings the answer. */
export type SendMessage = (message: ArrayBuffer) => Promise<BufferSource>

/** Sessions being closed in this page, by id: the module refuses to open one again before it is really closed. */
const closing = new Map<string, Promise<void>>()

/** One session of the decryption module: a licence with the statuses of its keys. */
export class LicenceSession {
  /** The statuses have changed. */
  onStatuses: (() => void) | undefined
  /** A later exchange with the licence server has failed, such as a renewal. */
  onFailure: ((error: EngineError) => void) | undefined
  private updated: Promise<void> | undefined

  private constructor(private readonly native: MediaKeySession) {
    native.addEventListener('keystatuseschange', () => this.onStatuses?.())
  }

  /** Resolves with the licensed session; it is closed again when no licence comes. */
  static async create(
    native: MediaKeySession,
    initData: BufferSource,
    send: SendMessage,
  ): Promise<LicenceSession> {
    const session = new LicenceSession(native)
    const licensed = new Promise<void>((resolve, reject) => {
      session.onFailure = reject
      session.onStatuses = resolve
    })
    native.addEventListener('message', ({ messageType, message }) => {
      if (messageType === 'license-release') return
      session.exchange(message, send).catch((error: EngineError) => session.onFailure?.(error))
    })
    try {
      await native.generateRequest('cenc', initData).catch((error: unknown) => {
        throw new EngineError(6006, `No licence request can be made. ${causeOf(error)}`)
      })
      await licensed
      // The module may report the licence's end after the statuses of its keys.
      await session.updated
    } catch (error) {
      await session.close().catch(() => undefined)
      throw error
    }
    session.onFailure = session.onStatuses = undefined
    return session
  }

  static async load(native: MediaKeySession, id: string): Promise<LicenceSession> {
    await closing.get(id)
    const found = await native.load(id).catch((error: unknown) => {
      throw new EngineError(6005, `Could not load session (${id})! ${causeOf(error)}`)
    })
    if (!found) throw new EngineError(6005, `Could not load session! Invalid Session ID (${id})`)
    return new LicenceSession(native)
  }

  get id(): string {
    return this.native.sessionId
  }

  /** Milliseconds since the epoch; not a number for a licence without end. */
  get expiration(): number {
    return this.native.expiration
  }

  get statuses(): MediaKeyStatus[] {
    const statuses: MediaKeyStatus[] = []
    this.native.keyStatuses.forEach((status) => statuses.push(status))
    return statuses
  }

  /** Resolves once another session may open the licence. Closing twice does no harm. */
  close(): Promise<void> {
    const { id } = this
    this.onStatuses = this.onFailure = undefined
    const closed = Promise.all([this.native.close(), this.native.closed]).then(() => undefined)
    const settled = closed
      .catch(() => undefined)
      .then(() => {
        if (closing.get(id) === settled) closing.delete(id)
      })
    closing.set(id, settled)
    return closed
  }

  /** Deletes the stored licence. The session is closed even when that fails. */
  async remove(): Promise<void> {
    try {
      await this.native.remove()
    } finally {
      await this.close()
    }
  }

  private async exchange(message: ArrayBuffer, send: SendMessage): Promise<void> {
    const answer = await send(message)
    this.updated = this.native.update(answer).catch((error: unknown) => {
      throw new EngineError(6008, `The licence is refused. ${causeOf(error)}`)
    })
    await this.updated
  }
}
