import type { EngineConfiguration } from '@/lib/media-engine'

/** What every engine of the player begins with; the host's configuration overrides it. */
export const baseConfiguration: EngineConfiguration = {
  abr: { enabled: true },
  dashConfiguration: {
    streaming: {
      cacheInitSegments: true,
      delay: { liveDelay: 16 },
      lastBitrateCachingInfo: { enabled: true },
      // Seconds. After some interruptions the browser wants four of them ahead before a film goes on, and dash.js stops
      // loading up to one fragment short of these numbers: with few the film would stand still for good.
      buffer: {
        enableSeekDecorrelationFix: true,
        stableBufferTime: 30,
        bufferTimeAtTopQuality: 30,
        bufferTimeAtTopQualityLongForm: 30,
      },
      gaps: { jumpGaps: true, smallGapLimit: 4 },
      fragmentRequestTimeout: 15_000,
      protection: { keepProtectionMediaKeys: true },
    },
    errors: { recoverAttempts: { mediaErrorDecode: 0 } },
  },
}

/** The most that the picture may take, in kbit/s; -1 is no limit. */
export const maxBitrate = (video: number): EngineConfiguration => ({
  dashConfiguration: { streaming: { abr: { maxBitrate: { video } } } },
})

export const maxBitrateOf = ({ dashConfiguration }: EngineConfiguration): number | undefined =>
  dashConfiguration?.streaming?.abr?.maxBitrate?.video || undefined
