/**
 * For developers, never shipped: the player by itself, with a sample film of the operator. `npm run player` serves it;
 * `?film=shapes` chooses the film. The window's width chooses the layout.
 */
import { createApp, h } from 'vue'
import ZelPlayerUI, { CsaLevel, EventsType, ServiceType, VideoType } from '..'

const film = new URLSearchParams(location.search).get('film') ?? 'shapes'
const player = createApp({ render: () => h(ZelPlayerUI, { ref: 'player' }) }).mount('#host').$refs[
  'player'
] as InstanceType<typeof ZelPlayerUI>

await player.init({ type: ServiceType.ONDEMAND, enableBackForBreakpoints: 'sm+', useStorageForVolume: false })
player.enablePipMode(false)
player.enableSeekPreview(true)
player.setContentData({
  id: film,
  type: VideoType.MOVIE,
  title: 'Les corsaires du lavoir',
  summary:
    'Un été, trois enfants font du vieux lavoir leur navire. Quand la mairie veut le combler, tout le village découvre qu’il a embarqué avec eux.',
  genre: ['Aventure', 'Comédie'],
  productionDate: '2019',
  productionCountries: ['FRA'],
  duration: 5430,
  csa: CsaLevel.CSA10,
  contributors: {
    directors: [{ firstName: 'Maud', lastName: 'Estrelin' }],
    actors: [{ firstName: 'Noé', lastName: 'Vaucresson' }, { lastName: 'Irma' }],
  },
})
for (const channel of [EventsType.UserEvent, EventsType.PlayerErrorEvent]) {
  player.addEventListener(channel, (...values: unknown[]) => console.log(channel, ...values))
}
player.load({ url: `/media/${film}/manifest.mpd` })
player.focusPlayer()

// For the console.
Object.assign(window, { player })
