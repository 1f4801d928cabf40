import { platformSuffix } from '@/configuration'
import { SPLASH_PROGRESS } from '@/ipcevents'
import { RemoteService } from '@/renderer/business/remote/RemoteService'
import { SplashScreen } from './SplashScreen'

const element = (id: string) => document.getElementById(id) as HTMLElement

const { config, appVersion = '' } = RemoteService
// A build for the public shows no label, whatever its configuration says.
const isPublicBuild = new URLSearchParams(location.search).get('target') === 'prod'
element('version').textContent = appVersion + (config && !isPublicBuild ? platformSuffix(config) : '')
element('year').textContent = String(new Date().getFullYear())

const splash = new SplashScreen(element('progress'))
window.shell?.on(SPLASH_PROGRESS, (percent) => (splash.progress = Number(percent)))
