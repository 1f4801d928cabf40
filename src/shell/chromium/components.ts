import type { DecryptionComponents } from '../types'
import { DECRYPTION_MODULE_VERSION } from './decryption/version'

/**
 * The decryption module comes with the shell and is ready at once. The environment can say otherwise, to see how the
 * application takes it: `CIRAVEL_WIDEVINE` is "none" or the version of another module, `CIRAVEL_WIDEVINE_DELAY` the
 * milliseconds until it is ready.
 */
export function createComponents(environment: NodeJS.ProcessEnv): DecryptionComponents {
  const version = environment['CIRAVEL_WIDEVINE'] || DECRYPTION_MODULE_VERSION
  const delay = Number(environment['CIRAVEL_WIDEVINE_DELAY']) || 0
  const ready = new Promise<void>((resolve) => (delay ? setTimeout(resolve, delay) : resolve()))
  return {
    whenReady: () => ready,
    status: () => (version === 'none' ? {} : { widevine: { name: 'Widevine', status: 'ready', version } }),
    setUpdatesEnabled: () => undefined,
  }
}
