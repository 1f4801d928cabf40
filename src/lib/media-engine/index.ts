/** Plays protected and clear DASH films on a video element, with licences that the decryption module keeps. */
import { MediaPlayer } from 'dashjs'
import { browserKeySystems, type RequestKeySystemAccess } from '../licences/key-system'
import { DashEngine } from './DashEngine'
import type { MediaEngines } from './types'

export { ErrorCodes, type ErrorData } from '../errors'
export { SUBTITLE_LAYER } from './subtitles'
export type * from './types'

const DEBUG = 5

/** The engines of a page; `requestKeySystemAccess` gives them another decryption module than the browser's. */
export function createMediaEngines(
  requestKeySystemAccess: RequestKeySystemAccess = browserKeySystems,
): MediaEngines {
  const running = new Set<DashEngine>()
  let level = 0
  const engines: MediaEngines = {
    version: MediaPlayer().create().getVersion(),
    get logLevel() {
      return level
    },
    set logLevel(value) {
      level = value
      for (const engine of running) engine.logLevel = value
    },
    create(videoElementId, container) {
      const video = document.getElementById(videoElementId)
      if (!(video instanceof HTMLVideoElement))
        throw new Error(`There is no video element "${videoElementId}"`)
      if (!('MediaSource' in window) || !('requestMediaKeySystemAccess' in navigator)) {
        throw new Error('This browser plays no protected streams')
      }
      const engine = new DashEngine({
        video,
        container,
        requestKeySystemAccess,
        version: engines.version,
        logLevel: level,
        onDestroy: () => running.delete(engine),
      })
      running.add(engine)
      return engine
    },
  }
  window.addEventListener('keydown', ({ key, code, ctrlKey, altKey, shiftKey }) => {
    if ((key === 'V' || code === 'KeyV') && ctrlKey && altKey && shiftKey)
      engines.logLevel = level === DEBUG ? 0 : DEBUG
  })
  return engines
}
