/*
 * Gets the keys for a protected stream: the tracks decide on a key system, which is attached to
 * the video element and then loads stored sessions or creates new ones. New sessions fetch their
 * licence through `send`, where filters can change both the request and the response. Failures
 * while opening, and later key statuses that stop playback, end in one problem callback.
 * `VideoKeys` can serve several streams in turn, while a `StreamLicence` opens once and is closed
 * with its stream.
 */
import { fromBase64 } from '../base64'
import { KeySystem, type RequestKeySystemAccess } from '../licences/key-system'
import { postLicenceRequest } from '../licences/licence-request'
import type { LicenceSession } from '../licences/licence-session'
import { EngineError } from '../errors'
import type {
  DrmConfiguration,
  FilteredLicenceRequest,
  FilteredLicenceResponse,
  KeySystemOptions,
} from './types'

/** A track of a protected stream. */
export interface ProtectedTrack {
  type: 'audio' | 'video'
  /** `video/mp4;codecs="avc1.640015"` */
  contentType: string
  /** Base64 of the initialisation data by its scheme. */
  initData: ReadonlyMap<string, string>
}

export interface LicenceFilters {
  request: ((request: FilteredLicenceRequest) => void)[]
  response: ((response: FilteredLicenceResponse) => void)[]
}

/**
 * Written in lower case, like the schemes in `ProtectedTrack.initData`: a capital letter here
 * would make the lookup miss.
 */
const schemes: Readonly<Record<string, string>> = {
  'com.widevine.alpha': 'urn:uuid:edef8ba9-79d6-4ace-a3c8-27dcd51d21ed',
  'com.microsoft.playready': 'urn:uuid:9a04f079-9840-4286-ab92-e65be0885f95',
}

/** Key systems stay on their video element from one stream to the next. */
export class VideoKeys {
  /**
   * Holds the promise, not its result, so that a second call with the same name and configuration
   * shares an opening still under way.
   */
  private current: { made: string; keySystem: Promise<KeySystem> } | undefined

  constructor(
    private readonly video: HTMLMediaElement,
    private readonly request: RequestKeySystemAccess,
  ) {}

  async use(name: string, configuration: MediaKeySystemConfiguration): Promise<KeySystem> {
    const made = JSON.stringify([name, configuration])
    if (this.current?.made !== made) {
      this.current = { made, keySystem: KeySystem.open(this.request, name, configuration) }
    }
    try {
      const keySystem = await this.current.keySystem
      await keySystem.attachTo(this.video)
      return keySystem
    } catch (error) {
      // A failure is not kept, or every later call with the same configuration would get the same
      // rejected promise.
      this.current = undefined
      throw error
    }
  }

  /** To be called when the element plays nothing any more. */
  async release(): Promise<void> {
    // Forgotten before the keys are detached, so that a later `use` opens the key system afresh.
    this.current = undefined
    if (this.video.mediaKeys) await this.video.setMediaKeys(null)
  }
}

/** The licence sessions of one stream. */
export class StreamLicence {
  /**
   * Its signal goes with each licence request, so that `close` can abort those still under way.
   */
  private readonly ended = new AbortController()
  private opening: Promise<LicenceSession[]> | undefined
  private opened: LicenceSession[] | undefined

  constructor(
    private readonly keys: VideoKeys,
    private readonly drm: DrmConfiguration,
    private readonly filters: LicenceFilters,
    /** Called once the stream cannot be played, or not any more. */
    private readonly onProblem: (error: EngineError) => void,
  ) {}

  /** Opens the stored licences, or asks for new ones where none are given. Later calls do nothing. */
  open(tracks: ProtectedTrack[]): void {
    if (this.opening) return
    this.opening = this.openSessions(tracks)
    this.opening.then(
      (sessions) => {
        this.opened = sessions
        // Judges the keys of all sessions together: one usable key in any of them is enough to
        // report nothing.
        const judge = () => {
          const problem = problemOf(sessions.flatMap(({ statuses }) => statuses))
          if (problem) this.onProblem(problem)
        }
        for (const session of sessions) {
          session.onStatuses = judge
          session.onFailure = this.onProblem
        }
        // Statuses may have arrived before the handlers were set, so they are judged once without
        // waiting for a change.
        judge()
      },
      (error) => this.onProblem(error),
    )
  }

  /** Resolves once the licences can be opened again. */
  async close(): Promise<void> {
    this.ended.abort()
    // Open sessions close at once, without an `await`: whoever opens their licence next waits only for closing ones.
    const sessions = this.opened ?? (await this.opening?.catch(() => undefined)) ?? []
    await Promise.allSettled(sessions.map((session) => session.close()))
  }

  private async openSessions(tracks: ProtectedTrack[]): Promise<LicenceSession[]> {
    const name = this.chooseKeySystem(tracks)
    const options = this.drm.advanced?.[name] ?? {}
    const keySystem = await this.keys.use(name, accessFor(tracks, options))
    // Awaited before any session is created, because the first licence message may already have to
    // be encrypted with this certificate.
    if (options.serverCertificate) await keySystem.setServerCertificate(options.serverCertificate)

    // Tracks with the same initialisation data share a session: audio and video with one identical
    // box lead to one licence request, not two. Stored session ids, if given, take precedence, and
    // the boxes then go unused.
    const boxes = new Set(tracks.flatMap(({ initData }) => initData.get(schemes[name]!) ?? []))
    const type = options.persistentStateRequired ? 'persistent-license' : 'temporary'
    // Waits for all attempts even when one fails, so that no opened session is lost: if one of
    // three is rejected, the other two are closed before its reason is thrown.
    const opened = await Promise.allSettled(
      options.sessionIds?.length
        ? options.sessionIds.map((id) => keySystem.loadSession(id))
        : [...boxes].map((box) =>
            keySystem.createSession(type, fromBase64(box), (body) => this.send(name, body)),
          ),
    )
    const sessions = opened.flatMap((result) => (result.status === 'fulfilled' ? [result.value] : []))
    const failed = opened.find((result) => result.status === 'rejected')
    if (!failed) return sessions
    await Promise.allSettled(sessions.map((session) => session.close()))
    throw failed.reason
  }

  private chooseKeySystem(tracks: ProtectedTrack[]): string {
    const { servers = {}, advanced = {}, drmAgentType = '' } = this.drm
    // A key system needs an entry in `servers`, and either stored sessions or a track with data
    // for its scheme. The order of `servers` decides between several, unless `drmAgentType` is
    // part of a name: "playready" picks `com.microsoft.playready` even when Widevine is listed
    // first.
    const usable = Object.keys(servers).filter(
      (name) =>
        advanced[name]?.sessionIds?.length ||
        tracks.some(({ initData }) => initData.has(schemes[name] ?? '')),
    )
    const name = usable.find((name) => name.includes(drmAgentType)) ?? usable[0]
    if (!name) throw new EngineError(6010, 'The stream is encrypted, and nothing tells how to get its keys')
    return name
  }

  private async send(drm: string, message: ArrayBuffer): Promise<BufferSource> {
    const address = this.drm.servers?.[drm]
    if (!address) throw new EngineError(6012, `No licence server is given for ${drm}`)
    const request: FilteredLicenceRequest = {
      drm,
      headers: {},
      body: message,
      allowCrossSiteCredentials: false,
      responseType: 'arraybuffer',
    }
    // Filters run in their order on the same object and their return values are ignored, so they
    // have to change it in place.
    for (const filter of this.filters.request) filter(request)
    const data = await postLicenceRequest(address, request, this.ended.signal)
    const response: FilteredLicenceResponse = { drm, data }
    for (const filter of this.filters.response) filter(response)
    // A response filter may leave text behind; it is encoded as UTF-8, since a session takes only
    // bytes.
    return typeof response.data === 'string' ? new TextEncoder().encode(response.data) : response.data
  }
}

/**
 * The session type has to agree with the one in `openSessions`: keys obtained for temporary
 * sessions alone refuse to create a persistent one.
 */
function accessFor(tracks: ProtectedTrack[], options: KeySystemOptions): MediaKeySystemConfiguration {
  const { audioRobustness = '', videoRobustness = '', persistentStateRequired } = options
  const capabilities = (type: ProtectedTrack['type'], robustness: string) =>
    tracks.filter((track) => track.type === type).map(({ contentType }) => ({ contentType, robustness }))
  return {
    initDataTypes: ['cenc'],
    audioCapabilities: capabilities('audio', audioRobustness),
    videoCapabilities: capabilities('video', videoRobustness),
    persistentState: persistentStateRequired ? 'required' : 'optional',
    sessionTypes: [persistentStateRequired ? 'persistent-license' : 'temporary'],
  }
}

/** Nothing while a key is usable, or while no key has reported its status. */
function problemOf(statuses: MediaKeyStatus[]): EngineError | undefined {
  // The order matters: "expired" beside "usable" is no problem, while "expired" beside
  // "output-restricted" gives 6011, not 6018.
  if (statuses.includes('usable')) return undefined
  if (statuses.includes('expired')) return new EngineError(6011, 'License has expired')
  if (statuses.includes('output-restricted')) {
    return new EngineError(6018, 'The licence does not allow this screen')
  }
  return undefined
}
