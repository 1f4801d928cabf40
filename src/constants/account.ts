/** The window's authentication state; the main process receives the number. */
export const AuthentState = {
  Disconnected: 0,
  Connecting: 1,
  /** Signed in, in online mode. */
  Connected: 2,
  Disconnecting: 3,
  /** The last user is known and the catalogue comes from the local stores only. */
  Offline: 4,
} as const
export type AuthentState = (typeof AuthentState)[keyof typeof AuthentState]

/** Only a registered account gets its catalogue from the platform. */
export const AccountStatus = {
  NOT_ELIGIBLE: 'NOT_ELIGIBLE',
  NOT_REGISTERED: 'NOT_REGISTERED',
  REGISTERED: 'REGISTERED',
  SUSPENDED: 'SUSPENDED',
} as const
export type AccountStatus = (typeof AccountStatus)[keyof typeof AccountStatus]
