/** The shell's script in every page. The browser runs it before the page's own scripts. */
import { installDecryptionModule } from '../decryption'
import { APP_ORIGIN, type PageSetup, type ProxySetup } from '../protocol'
import { createPageShell } from './page-shell'
import { lookUpName, proxyFunctions } from './proxy-functions'
import { startSurface } from './surface'

/**
 * Only declared here: the value has to exist before this script runs. Its `world` decides which of
 * the three roles the script takes.
 */
declare const shellSetup: PageSetup | ProxySetup

if (shellSetup.world === 'proxy') {
  // They become globals because a proxy script calls them by their bare names.
  Object.assign(globalThis, proxyFunctions(lookUpName, shellSetup.ownAddress))
} else if (shellSetup.world === 'page') {
  createPageShell(shellSetup)
  if (location.origin === APP_ORIGIN) {
    void navigator.storage.persist()
    const { decryptionModule, hasNetwork } = shellSetup
    // False is a valid answer, so only undefined leaves the browser's own `onLine` in place.
    if (hasNetwork !== undefined)
      Object.defineProperty(navigator, 'onLine', { value: hasNetwork, configurable: true })
    if (decryptionModule) installDecryptionModule(decryptionModule.version, decryptionModule.isSpare)
  }
} else if (window === window.top) startSurface(shellSetup)
