/** Creates the window's router and state store, and gives the services their configuration. */
import type { Router } from 'vue-router'
import { i18n } from '@/i18n'
import { PersistentLicensePlugin } from '@/lib/PersistentLicensePlugin'
import { AuthenticationService } from './business/authentication/AuthenticationService'
import { CurrentUserStorage } from './business/contentStorage/CurrentUserStorage'
import { callShellSync, RemoteService } from './business/remote/RemoteService'
import { QuorixTranslator } from './business/servicePlatform/quorix/QuorixTranslator'
import { ContentApiFactory } from './business/servicePlatform/vod/ContentApiFactory'
import { connectServices } from './connect-services'
import { createWindowRouter, guardRoutes } from './router'
import { createWindowStore } from './store/create-window-store'
import { navigationBy } from './store/navigation'
import type { WindowStore } from './store/tables'
import { useLocale } from './utils/locale'
import { log } from './utils/log'

export function startWindow(): { router: Router; store: WindowStore } {
  // Read once: each property is a request to the main process, for which the page stands still.
  const { config, jexId } = RemoteService
  if (config) log.info(`The application is running in : ${config.ENV}`)
  if (jexId) log.info(`Id of JEX :${jexId}`)
  const { VYK, TVINIT, PLAYBACK, QUORIX = {}, LINK, DRM } = config ?? {}
  i18n.useOperator(LINK?.VOD_LINK)
  useLocale(callShellSync('app.locale'))

  const platform = ContentApiFactory.getInstance()
  Object.assign(platform, { config: VYK, tvInitConfig: TVINIT, playbackConfig: PLAYBACK })
  if (VYK && TVINIT && PLAYBACK) platform.initialize()

  const authentication = AuthenticationService.getInstance()
  authentication.setConfig({
    quorixTranslator: new QuorixTranslator(QUORIX),
    currentStore: new CurrentUserStorage(),
  })

  PersistentLicensePlugin.serverCertificateUrl = DRM?.SERVER_CERTIFICATE_URL
  PersistentLicensePlugin.log = log

  const router = createWindowRouter()
  const store = createWindowStore(authentication, navigationBy(router))
  guardRoutes(router, store)
  connectServices(store, router)
  return { router, store }
}
