/** The main window's page: prepares what every component relies on, then shows the root view. */
import { createApp } from 'vue'
import { i18n } from '@/i18n'
import App from './App.vue'
import { ElementsPlugin } from './components/elements/ElementsPlugin'
import { RemoteService } from './business/remote/RemoteService'
import { Shortcuts } from './business/remote/Shortcuts'
import { startWindow } from './start-window'
import './styles/global.css'
import { keepDoubleClicksTogether } from './utils/double-clicks'
import { I18nViewPlugin } from './utils/i18n/I18nViewPlugin'
import { log } from './utils/log'

i18n.useLog(log)
log.info(`${i18n.t('APP_TITLE')} - Hello Renderer!!!`)

window.addEventListener('error', (event) => log.error(event.error ?? event.message))
window.addEventListener('unhandledrejection', (event) => log.error(event.reason))

Shortcuts.registerShortcuts()
keepDoubleClicksTogether()

const { router, store } = startWindow()
// The last session is taken up while the first screen is drawn.
void store.dispatch('Authentication/init')

const app = createApp(App)
app.config.errorHandler = (error) => log.error(error)
app.use(I18nViewPlugin).use(ElementsPlugin).use(router).use(store)

const container = document.querySelector('#app')!
container.classList.add(RemoteService.system === 'darwin' ? 'mac' : 'win')
app.mount(container)
