/**
 * The player component. All that a host sees of it is here; how its parts find one another stands in `CoreService.ts`.
 * `npm run player` shows it by itself, with a sample film.
 */
import ZelPlayerUI from './ZelPlayerUI.vue'

export default ZelPlayerUI
export * from './enumerations'
export { ContentEvents, EventsType, UserEvents, ZelPlayerUiEvents } from './events'
export type { ChannelTable } from './events'
export { setLanguage } from './i18n'
export type * from './types'
export { zelplayeruiVersion } from './version'
