/** The window's one state store. Loading it hands the services their configuration and takes up the last session. */
import { i18n } from '@/i18n'
import { AuthenticationService } from '@/renderer/business/authentication/AuthenticationService'
import { CurrentUserStorage } from '@/renderer/business/contentStorage/CurrentUserStorage'
import { RemoteService } from '@/renderer/business/remote/RemoteService'
import { VykLoggerService } from '@/renderer/business/servicePlatform/logger/VykLoggerService'
import { QuorixTranslator } from '@/renderer/business/servicePlatform/quorix/QuorixTranslator'
import { ContentApiFactory } from '@/renderer/business/servicePlatform/vod/ContentApiFactory'
import { createWindowStore } from './create-window-store'
import { navigation } from './navigation'

/**
 * Without a configuration the parts are undefined, except QUORIX, which becomes an empty object so
 * that the translator is still given one.
 */
const { VYK, TVINIT, PLAYBACK, QUORIX = {}, LINK } = RemoteService.config ?? {}
i18n.useOperator(LINK?.VOD_LINK)

const platform = ContentApiFactory.getInstance()
Object.assign(platform, { config: VYK, tvInitConfig: TVINIT, playbackConfig: PLAYBACK })
// Runs after the assignment above, and only when all three parts are there; without them the
// window still gets its store.
if (VYK && TVINIT && PLAYBACK) platform.initialize()

const authentication = AuthenticationService.getInstance()
authentication.setConfig({
  quorixTranslator: new QuorixTranslator(QUORIX),
  currentStore: new CurrentUserStorage(),
})

export const store = createWindowStore(authentication, navigation)
VykLoggerService.getInstance().setStore(store)

// Comes last, when the service has its translator and storage and the logger has the store. It is
// not awaited, so an importer can hold `store` before the session is ready.
void store.dispatch('Authentication/init')
