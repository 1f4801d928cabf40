import { setTimeout as sleep } from 'node:timers/promises'
import type { DecryptionComponents } from '../types'
import { usesOwnDecryption } from './browser/switches'
import { DECRYPTION_MODULE_VERSION } from './decryption/version'
import type { DecryptionModule } from './protocol'

/** Environment variables that simulate other machines. */
const settings = {
  /** "none" for a machine without the module, or the version that it says it has. */
  module: 'CIRAVEL_DECRYPTION_MODULE',
  /** Milliseconds until the module is ready, as on a first start that fetches it. */
  delay: 'CIRAVEL_DECRYPTION_DELAY',
}

/**
 * The decryption module is part of the application, so it is never downloaded or updated on its own. `version` is
 * always this module's, even where the browser's own Widevine is used: browsers do not tell its version.
 */
export class Components implements DecryptionComponents {
  /** For the pages. */
  readonly module: DecryptionModule | undefined
  private readonly ready: Promise<void>

  constructor(environment: NodeJS.ProcessEnv, argv: readonly string[]) {
    const version = environment[settings.module] || DECRYPTION_MODULE_VERSION
    this.module = version === 'none' ? undefined : { version, isSpare: !usesOwnDecryption(argv) }
    this.ready = sleep(Number(environment[settings.delay]) || 0)
  }

  whenReady(): Promise<void> {
    return this.ready
  }

  status(): ReturnType<DecryptionComponents['status']> {
    if (!this.module) return {}
    const { version } = this.module
    return { widevine: { name: 'Widevine Content Decryption Module', status: 'ready', version } }
  }

  setUpdatesEnabled(): void {}
}
