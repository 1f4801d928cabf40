/**
 * For developers, never shipped: the player by itself, with a sample film of the operator. `npm run player` serves it;
 * `?host=live` chooses one of `hosts`, `?film=shapes` the film. The window's width chooses the layout.
 */
import { createApp, h } from 'vue'
import ZelPlayerUI, { EventsType } from '..'
import { film, hosts } from './hosts'

const query = new URLSearchParams(location.search)
const chosen = query.get('host') ?? 'film'
const { type, options, prepare } = hosts[chosen] ?? hosts['film']!
const title = query.get('film') ?? 'shapes'

const places = Object.entries(hosts).map(([key, { name }]) =>
  h('a', { href: `?host=${key}`, 'aria-current': key === chosen ? 'page' : undefined }, name),
)
const app = createApp({ render: () => [h('nav', places), h(ZelPlayerUI, { ref: 'player' })] })
const player = app.mount('#host').$refs['player'] as InstanceType<typeof ZelPlayerUI>

player.enablePipMode(false)
await player.init({ type, enableBackForBreakpoints: 'sm+', useStorageForVolume: false, ...options })
player.enableSeekPreview(true)
player.enable3DAudio(true)
player.setContentData({ ...film, id: title })
prepare?.(player)
for (const channel of [EventsType.UserEvent, EventsType.PlayerErrorEvent]) {
  player.addEventListener(channel, (...values: unknown[]) => console.log(channel, ...values))
}
player.load({ url: `/media/${title}/manifest.mpd` })
player.focusPlayer()

// For the console.
Object.assign(window, { player })
