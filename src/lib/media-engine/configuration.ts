import type { MediaPlayerSettingClass } from 'dashjs'
import type { EngineConfiguration } from './types'

type Plain = Record<string, unknown>

const isPlain = (value: unknown): value is Plain =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype

/** A new configuration in which the changes win. Lists and bytes are replaced; `undefined` takes a key away. */
export function mergeConfiguration<Configuration extends EngineConfiguration>(
  former: Configuration,
  changes: EngineConfiguration,
): Configuration {
  return merge(former, changes) as Configuration
}

function merge(former: Plain, changes: Plain): Plain {
  const merged = { ...former }
  for (const [key, value] of Object.entries(changes)) {
    if (value === undefined) delete merged[key]
    else if (isPlain(value)) merged[key] = merge(isPlain(merged[key]) ? merged[key] : {}, value)
    else merged[key] = value
  }
  return merged
}

/** Milliseconds until a failed request is made again. */
export const RETRY_INTERVAL = 500

/** The settings of dash.js that the engine relies on; `configure` cannot change them. */
export const fixedSettings: MediaPlayerSettingClass = {
  streaming: {
    // This API only knows the browser's own key systems, whatever module the page uses.
    capabilities: { useMediaCapabilitiesApi: false },
    // A film needs no exact clock, and no host on the network must be asked for one.
    utcSynchronization: { enabled: false, enableBackgroundSyncAfterSegmentDownloadError: false },
    // The player chooses the tracks, not dash.js.
    lastMediaSettingsCachingInfo: { enabled: false },
    text: { defaultEnabled: false },
    // Keep nothing that was loaded before a seek. If the film went back there, dash.js would never load the gap up to
    // the later place, and skip it or stand still.
    buffer: { bufferToKeep: 0 },
    // Films come from this machine, often too fast for dash.js to measure: start with the best quality (kbit/s).
    abr: { initialBitrate: { video: 1e6 } },
    cacheLoadThresholds: { video: 0, audio: 0 },
    // `watchRequests` decides when a request has failed for good.
    retryAttempts: { MPD: 1e9, MediaSegment: 1e9, InitializationSegment: 1e9 },
    retryIntervals: {
      MPD: RETRY_INTERVAL,
      MediaSegment: RETRY_INTERVAL,
      InitializationSegment: RETRY_INTERVAL,
    },
  },
}

export function toDashSettings({ dashConfiguration }: EngineConfiguration): MediaPlayerSettingClass {
  const { streaming = {}, errors = {} } = dashConfiguration ?? {}
  const { buffer = {}, gaps = {}, abr = {} } = streaming
  return withoutGaps({
    streaming: {
      cacheInitSegments: streaming.cacheInitSegments,
      fragmentRequestTimeout: streaming.fragmentRequestTimeout,
      buffer: {
        bufferTimeDefault: buffer.stableBufferTime,
        bufferTimeAtTopQuality: buffer.bufferTimeAtTopQuality,
        bufferTimeAtTopQualityLongForm: buffer.bufferTimeAtTopQualityLongForm,
      },
      gaps: { jumpGaps: gaps.jumpGaps, smallGapLimit: gaps.smallGapLimit },
      abr: { maxBitrate: { video: abr.maxBitrate?.video ?? -1 } },
    },
    errors: { recoverAttempts: errors['recoverAttempts'] },
  })
}

/** Drops keys that are `undefined`: dash.js would take that for a value. */
function withoutGaps(settings: Plain): Plain {
  const entries = Object.entries(settings).filter(([, value]) => value !== undefined)
  return Object.fromEntries(entries.map(([key, value]) => [key, isPlain(value) ? withoutGaps(value) : value]))
}
