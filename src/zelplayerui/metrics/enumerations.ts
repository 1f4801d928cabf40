/** Values of the metrics. What the operator's service gets for states and actions is in `session-record.ts`. */

export const PlayerType = {
  /** A bare video element. */
  ZELPLAYER: 'ZELPLAYER',
  /** The media engine. */
  ENGINE: 'ENGINE',
} as const
export type PlayerType = (typeof PlayerType)[keyof typeof PlayerType]

export const State = {
  INIT: 'INIT',
  STARTING: 'STARTING',
  PLAYING: 'PLAYING',
  SEEKING: 'SEEKING',
  PAUSED: 'PAUSED',
  BUFFERING: 'BUFFERING',
  STOPPED: 'STOPPED',
} as const
export type State = (typeof State)[keyof typeof State]

export const Action = {
  PLAY: 'PLAY',
  PAUSE: 'PAUSE',
  STOP: 'STOP',
  FFWD: 'FFWD',
  FBWD: 'FBWD',
  SEEK: 'SEEK',
  CHANGE_AUDIO: 'CHANGE_AUDIO',
  CHANGE_SUBT: 'CHANGE_SUBT',
} as const
export type Action = (typeof Action)[keyof typeof Action]

/** The operator's classes of errors; some of them occur only on other devices. */
export const TalvekErrorCode = {
  TALVEK_STREAM_BROKEN_ERROR: 10,
  TALVEK_HTTP_ERROR: 20,
  TALVEK_STALLED_STREAM_ERROR: 30,
  TALVEK_DRM_OR_DECODER_ERROR: 40,
  TALVEK_DRM_NO_LICENSE: 41,
  TALVEK_DRM_INVALID_LICENSE: 42,
  TALVEK_DRM_NOMORE_INVALID_LICENSE: 43,
  TALVEK_GENERIC_ERROR: 50,
  TALVEK_MANIFEST_URL: 51,
  TALVEK_UNDEFINED_PLAYER_ERROR: 99,
  TALVEK_DEVICE_CRASH_ERROR: 100,
} as const
export type TalvekErrorCode = (typeof TalvekErrorCode)[keyof typeof TalvekErrorCode]
