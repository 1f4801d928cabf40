/*
 * Carries protection data between a stream and the media engine: settings when a film is set up,
 * additions to a licence request, and the text form of a FairPlay licence. The request and
 * response functions change the object they are given, while the others build a new one. FairPlay
 * has one name in the stream and another in the engine, so settings and requests have to map it in
 * opposite directions.
 */
import type { DrmConfiguration, FilteredLicenceRequest, FilteredLicenceResponse } from '@/lib/media-engine'
import { fromBase64, toBase64 } from '@/lib/base64'
import type { KeySystemProtection, PlayerStream } from '../types'

const FAIRPLAY = 'com.apple.fps'
const STREAM_FAIRPLAY = 'com.apple.fps.1_0'
const agents = { 'com.widevine.alpha': 'widevine', 'com.microsoft.playready': 'playready' } as const

type Protection = NonNullable<PlayerStream['protData']>

/** Turns what a stream says of its protection into the engine's settings. */
export function drmConfiguration(protection: Protection): DrmConfiguration {
  const servers: Record<string, string> = {}
  const advanced: NonNullable<DrmConfiguration['advanced']> = {}
  let drmAgentType: DrmConfiguration['drmAgentType']
  for (const [name, keySystem] of Object.entries(protection)) {
    const engineName = name === STREAM_FAIRPLAY ? FAIRPLAY : name
    servers[engineName] = keySystem.serverURL ?? ''
    const options = keySystemOptions(keySystem)
    if (options) advanced[engineName] = options
    // A missing priority counts as -1, so 0 is already a preference. FairPlay is not in `agents`
    // and leaves the choice untouched.
    if ((keySystem.priority ?? -1) >= 0 && name in agents) drmAgentType = agents[name as keyof typeof agents]
  }
  return { servers, advanced, ...(drmAgentType && { drmAgentType }) }
}

function keySystemOptions(keySystem: KeySystemProtection) {
  const { serverCertificate, sessionType, sessionId, audioRobustness, videoRobustness } = keySystem
  // Undefined keeps the key system out of `advanced`; one that has only a priority appears in
  // `servers` alone.
  if (!(serverCertificate || sessionType || sessionId || audioRobustness || videoRobustness)) return undefined
  return {
    ...(serverCertificate && { serverCertificate: fromBase64(serverCertificate) }),
    ...(sessionType === 'persistent-license' && { persistentStateRequired: true }),
    ...(sessionId && { sessionIds: [sessionId] }),
    ...(audioRobustness && { audioRobustness }),
    ...(videoRobustness && { videoRobustness }),
  }
}

/** Adds to a licence request what the stream asks for. */
export function completeLicenceRequest(request: FilteredLicenceRequest, protection: Protection = {}): void {
  const isFairPlay = request.drm === FAIRPLAY
  // The request bears the engine's name, so the renaming in `drmConfiguration` is undone to find
  // the stream's entry.
  const keySystem = protection[isFairPlay ? STREAM_FAIRPLAY : request.drm]
  if (keySystem?.withCredentials) request.allowCrossSiteCredentials = true
  // Without an entry or headers this adds nothing, since `Object.assign` skips undefined.
  Object.assign(request.headers, keySystem?.httpRequestHeaders)
  if (!isFairPlay) return
  request.headers['Content-Type'] = 'application/octet-stream'
  request.allowCrossSiteCredentials = true
  // The body holds base64 text as bytes; it is decoded twice, to text and then to the raw message.
  request.body = fromBase64(new TextDecoder().decode(request.body))
}

/** FairPlay takes its licences as text. */
export function completeLicenceResponse(response: FilteredLicenceResponse): void {
  if (response.drm !== FAIRPLAY || typeof response.data === 'string') return
  // A view may cover only part of its buffer, so its offset and length are kept.
  const bytes = ArrayBuffer.isView(response.data)
    ? new Uint8Array(response.data.buffer, response.data.byteOffset, response.data.byteLength)
    : new Uint8Array(response.data)
  response.data = toBase64(bytes)
}

/** The headers of licence requests hold the user's token: no log may have them. */
export function withoutHeaderValues({ protData = {}, ...stream }: PlayerStream): object {
  // Only header names remain: `{ Authorization: 'abc' }` becomes `['Authorization']`.
  const entries = Object.entries(protData).map(([name, { httpRequestHeaders = {}, ...others }]) => [
    name,
    { ...others, httpRequestHeaders: Object.keys(httpRequestHeaders) },
  ])
  return { ...stream, protData: Object.fromEntries(entries) }
}
