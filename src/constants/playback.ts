/** The display mode recorded for a video. */
export const DisplayMode = {
  /** None recorded. */
  Default: 'default',
  Normal: 'normal',
  Stretched: 'stretched',
} as const
export type DisplayMode = (typeof DisplayMode)[keyof typeof DisplayMode]

/** Where playback of a video starts. */
export const ResumingMode = {
  LASTPOSITION: 'last',
  START: 'start',
  /** Asks the user when a position was saved. */
  ASK: 'ask',
} as const
export type ResumingMode = (typeof ResumingMode)[keyof typeof ResumingMode]
