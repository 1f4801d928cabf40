import type { Logger } from '@/log'
import type { DecryptionComponents } from '@/shell/types'
import type { Store } from './storage/Store'

export type WidevineState = {
  ready: boolean
  version?: string
  /** The version is not that of the last start: stored licences have to be renewed. */
  updated: boolean
}

/** Called once the shell's decryption components are ready; they may lack Widevine all the same. */
export function checkWidevineReady(
  components: DecryptionComponents,
  store: Store,
  log: Logger,
): WidevineState {
  const status = components.status()
  log.info('Components ready:', status)
  if (!status.widevine) return { ready: false, updated: false }

  const { version } = status.widevine
  const last = store.get('lastBootWvVersion')
  if (version && version !== last) store.set('lastBootWvVersion', version)

  const updated = last !== undefined && version !== last
  if (updated) {
    log.info(`Widevine has been updated from ${last} to ${version} and is ready to be used!`)
  } else {
    log.info(`Widevine ${version} is ready to be used!`)
    if (last === undefined) log.info(`Widevine version has been initialized to ${version}`)
  }
  return { ready: true, version, updated }
}
