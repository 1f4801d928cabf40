/*
 * Waits for the key combination on the window, then brings the player's log level in line with the
 * engines' and prints the versions in the console.
 */
import type { MediaEngines } from '@/lib/media-engine'
import { LogLevel } from '../enumerations'
import { log } from '../log'
import { agentVersion } from '../metrics/version'
import { zelplayeruiVersion } from '../version'

const ENGINE_DEBUG = 5

/** Ctrl+Alt+Shift+V makes the engine log everything, or nothing; the player's own log follows it. */
export function listenToDebugKey(engines: MediaEngines): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const onKey = ({ key, code, ctrlKey, altKey, shiftKey }: KeyboardEvent) => {
    if (!(ctrlKey && altKey && shiftKey && (key === 'V' || code === 'KeyV'))) return
    clearTimeout(timer)
    // The engines switch their own log on these keys, so their level is read 100 ms later. A
    // repeated key press starts the wait again, which gives one line instead of several.
    timer = setTimeout(() => {
      const isOn = engines.logLevel === ENGINE_DEBUG
      log.level = isOn ? LogLevel.DEBUG : LogLevel.NONE
      const versions = `zelplayerui ${zelplayeruiVersion()}, engine ${engines.version}, metrics ${agentVersion}`
      console.log(`${versions} - debug ${isOn ? 'ON' : 'OFF'}`)
    }, 100)
  }
  window.addEventListener('keydown', onKey)
  return () => {
    clearTimeout(timer)
    window.removeEventListener('keydown', onKey)
  }
}
