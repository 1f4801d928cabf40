/** From the platform's description of a stream to what a player loads. */
import { toBase64 } from '@/lib/base64'
import { applyProxyMapping, operator } from './operator'

export const Platform = {
  Prod: 'prod',
  /** The second production platform. */
  Prodc: 'prodc',
  Preprod: 'preprod',
  Qualif: 'qualif',
} as const
export type Platform = (typeof Platform)[keyof typeof Platform]

export const ChallengeFormatType = {
  OCTET_STREAM: 'octet-stream',
  TEXT: 'text',
} as const
export type ChallengeFormatType = (typeof ChallengeFormatType)[keyof typeof ChallengeFormatType]

export interface ProtectionItem {
  /** "com.widevine.alpha" */
  keySystem: string
  /** The licence server. */
  laUrl: string
}

export interface StreamInformation {
  /** "live" when absent. */
  type?: 'vod' | 'live' | 'catchup' | 'npvr'
  url?: string
  /** Takes precedence over `url`. */
  streamURL?: string
  protectionData?: ProtectionItem[]
  /** Of "catchup", in place of `protectionData`. */
  protectionDatas?: ProtectionItem[]
  /** Where a film starts, in milliseconds. */
  timecode?: number | string
  advertisingURL?: string
  /** Of "npvr", in place of `url`. */
  recordingUrl?: string
}

export interface StreamOptions {
  /** The sign-on cookie. With it, everything goes through the operator's reverse proxy. */
  quorixCookie?: string
  tvToken?: string
  platform?: Platform
}

export interface ProtectionEntry {
  serverURL: string
  httpRequestHeaders: Record<string, string> | undefined
  withCredentials: true
  /** Base64. */
  serverCertificate?: string
}

export interface PlayerStream {
  url: string
  protData?: Record<string, ProtectionEntry>
  /** Seconds. */
  startTime?: number
  adsUrl?: string
}

/** Where the platform puts address and protection of each type. */
const places = {
  vod: { address: 'url', protections: 'protectionData' },
  live: { address: 'url', protections: 'protectionData' },
  catchup: { address: 'url', protections: 'protectionDatas' },
  npvr: { address: 'recordingUrl', protections: 'protectionData' },
} as const

/** Throws without an address or a list of protections. A stream of an unknown type gets an empty address. */
export function createStream(information: StreamInformation, options: StreamOptions): PlayerStream {
  const { type = 'live', advertisingURL } = information
  if (!(type in places)) return { url: '' }
  const place = places[type]
  const protections = information[place.protections]
  const address = (place.address === 'url' && information.streamURL) || information[place.address]
  if (!address || !protections) throw new Error('The stream has no address or no protection data')

  const isProxied = Boolean(options.quorixCookie)
  const stream: PlayerStream = {
    url: rewriteUrl(address, isProxied).replace(/^http:/, 'https:'),
    protData: Object.fromEntries(protections.map((item) => [item.keySystem, protect(item, options)])),
  }
  if (type === 'vod') stream.startTime = parseInt(String(information.timecode)) / 1000
  if (type === 'catchup' && advertisingURL) stream.adsUrl = rewriteUrl(advertisingURL, isProxied)
  return stream
}

export function rewriteUrl(address: string, proxied: boolean): string {
  return proxied ? applyProxyMapping(address) : address
}

/** Nothing when there is nothing to send. */
export function updateRequestHeaders(
  { quorixCookie, tvToken }: StreamOptions,
  headers?: Record<string, string>,
): Record<string, string> | undefined {
  const added: Record<string, string> = {}
  if (quorixCookie) added['X-Set-Cookie'] = `quorix=${quorixCookie}; domain=${operator.cookieDomain}; path=/;`
  if (tvToken) added[quorixCookie ? 'X-Tv-Token' : 'tv_token'] = `Bearer ${tvToken}`
  return headers || Object.keys(added).length ? Object.assign(headers ?? {}, added) : undefined
}

function protect({ keySystem, laUrl }: ProtectionItem, options: StreamOptions): ProtectionEntry {
  const certificate = certificateFor(keySystem, options.platform)
  return {
    serverURL: rewriteUrl(laUrl, Boolean(options.quorixCookie)),
    httpRequestHeaders: updateRequestHeaders(options),
    withCredentials: true,
    ...(certificate && { serverCertificate: toBase64(certificate) }),
  }
}

function certificateFor(keySystem: string, platform: Platform | undefined): Uint8Array | undefined {
  if (keySystem === 'com.apple.fps.1_0') return operator.FairplayCertiticate
  if (keySystem !== 'com.widevine.alpha') return undefined
  return platform === Platform.Prod || platform === Platform.Prodc
    ? operator.WidevineProductionCertificate
    : operator.WidevineStagingCertificate
}
