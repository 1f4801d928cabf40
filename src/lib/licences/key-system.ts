/**
 * The decryption module as playback and the licence plugin use it. Both open their sessions here, so that each waits
 * for a session that the other is still closing.
 */
import { causeOf, EngineError } from '../errors'
import { LicenceSession, type SendMessage } from './licence-session'

/** How a page gets a decryption module; another one can be handed in. */
export type RequestKeySystemAccess = Navigator['requestMediaKeySystemAccess']

export const browserKeySystems: RequestKeySystemAccess = (keySystem, configurations) =>
  navigator.requestMediaKeySystemAccess(keySystem, configurations)

export class KeySystem {
  private constructor(private readonly keys: MediaKeys) {}

  static async open(
    request: RequestKeySystemAccess,
    name: string,
    configuration: MediaKeySystemConfiguration,
  ): Promise<KeySystem> {
    const access = await request(name, [configuration]).catch((error: unknown) => {
      throw new EngineError(6001, `No access to the key system ${name}. ${causeOf(error)}`)
    })
    const keys = await access.createMediaKeys().catch((error: unknown) => {
      throw new EngineError(6002, `The key system ${name} does not start. ${causeOf(error)}`)
    })
    return new KeySystem(keys)
  }

  async attachTo(video: HTMLMediaElement): Promise<void> {
    if (video.mediaKeys === this.keys) return
    await video.setMediaKeys(this.keys).catch((error: unknown) => {
      throw new EngineError(6003, `The video element does not take the keys. ${causeOf(error)}`)
    })
  }

  async setServerCertificate(certificate: BufferSource): Promise<void> {
    await this.keys.setServerCertificate(certificate).catch((error: unknown) => {
      throw new EngineError(6004, `The service certificate is refused. ${causeOf(error)}`)
    })
  }

  /** Gets a licence for the keys that the initialisation data names. `send` takes the module's messages to the server. */
  createSession(
    type: MediaKeySessionType,
    initData: BufferSource,
    send: SendMessage,
  ): Promise<LicenceSession> {
    return LicenceSession.create(this.keys.createSession(type), initData, send)
  }

  /** Opens a stored session. No request is sent. */
  loadSession(id: string): Promise<LicenceSession> {
    return LicenceSession.load(this.keys.createSession('persistent-license'), id)
  }
}
