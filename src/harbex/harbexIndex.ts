/** The engine's entry in the main process. A window's page has its own: `api/HarbexFrontEnd`. */
import { HarbexBackEnd } from './api/HarbexBackEnd'
import { appSettings, type UserSettings } from './appSettings'
import type { Platform } from './platform'

export { createPlatform } from './create-platform'
export type { Platform } from './platform'
export type { HarbexBackEnd, UserSettings }

/** Starts the back end, once in a process. Returns before the fragment server has started. */
export function init(userSettings: Partial<UserSettings>, platform: Platform): HarbexBackEnd {
  appSettings.load({ ...userSettings, appDir: userSettings.appDir || platform.userData })
  return new HarbexBackEnd(platform)
}
