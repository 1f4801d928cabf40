/** Examples of hosts, with made-up data. `prepare` sets the player up as its host would. */
import type ZelPlayerUI from '..'
import { CsaLevel, RecordStatus, ServiceType, VideoType, ZelPlayerUiEvents } from '..'
import type { InitOptions } from '../types'
import { coreOf } from '../testing/core-of'
import { channels } from './channels'
import { pack, season } from './playlists'
import { provideTelevision } from './television'

/**
 * The instance that `app.mount` gives the page, and so with the methods that the component
 * exposes.
 */
type Player = InstanceType<typeof ZelPlayerUI>
/**
 * One way to embed the player. The page passes `type` to `init` and spreads `options` last, so
 * they win over the page's own. `prepare` runs after `init` and after the sample film's data are
 * set, but before `load`: what it sets replaces those data, and its listeners hear the whole
 * loading.
 */
export interface Host {
  name: string
  type: ServiceType
  options?: InitOptions
  prepare?: (player: Player) => void
}

/**
 * The keys are the values of `?host=`, and each entry becomes a link of the page. An unknown key
 * falls back to `film`, so that entry has to stay.
 */
export const hosts: Record<string, Host> = {
  film: { name: 'Film', type: ServiceType.ONDEMAND },
  season: {
    name: 'Saison',
    type: ServiceType.ONDEMAND,
    // Starts with the third episode, `episode-3`, so that the playlist has entries both before and
    // after it. The content has to be set as well, since the page has already set the sample
    // film's.
    prepare(player) {
      player.setPlaylist(season)
      player.setContentData(season.items[2]!.content)
    },
  },
  pack: {
    name: 'Pack',
    type: ServiceType.ONDEMAND,
    // Starts with the first film, `film-1`, so nothing comes before it in the playlist.
    prepare(player) {
      player.setPlaylist(pack)
      player.setContentData(pack.items[0]!.content)
    },
  },
  light: { name: 'Film, peu de commandes', type: ServiceType.ONDEMANDLIGHT },
  series: {
    name: 'Épisode',
    type: ServiceType.ONDEMAND,
    prepare(player) {
      player.enablePipMode(true)
      player.showNextButton(true)
      player.setBitrateLevelConfig(
        [
          { id: 'eco', name: 'Économique', label: '0,6 Go par heure', value: 1300 },
          { id: 'standard', name: 'Standard', label: '1,5 Go par heure', value: 3500 },
          { id: 'best', name: 'Maximale', label: 'jusqu’à 3 Go par heure', value: 8000 },
        ],
        'standard',
        'eco',
      )
      player.enableBitrateLevel(true)
    },
  },
  advertising: {
    name: 'Publicité',
    type: ServiceType.ONDEMAND,
    options: { adInsertionConfig: { enable: true } },
    // Puts the player into its advertising state by writing to its store directly. That waits for
    // the metadata; the listener is in place in time because `load` comes after `prepare`.
    prepare(player) {
      const { playerStore } = coreOf(player)
      player.addEventListener('playerEvent', (...[name]) => {
        if (name !== ZelPlayerUiEvents.PLAYER_LOADED_METADATA) return
        playerStore.isPlayingAds = true
        playerStore.currentAdClip = { id: 'spot', clipThroughUrl: 'https://lavoir.example/' }
      })
    },
  },
  recording: {
    name: 'Enregistrement en cours',
    type: ServiceType.ONDEMAND,
    // The spread comes first, so that the type and the duration after it replace those of the
    // film.
    prepare(player) {
      const recordStatus = RecordStatus.RECORDING
      player.setContentData({ ...film, type: VideoType.RECORD, recordStatus, duration: 60_000 })
    },
  },
  cast: { name: 'Téléviseur', type: ServiceType.ONDEMAND, prepare: provideTelevision },
  live: {
    name: 'Direct',
    type: ServiceType.LIVE,
    // Starts on the fifth channel. The player only announces which channel the user chose; the
    // page has to answer by making it the current one, as a real host would.
    prepare(player) {
      player.setChannelsData(channels)
      player.setCurrentChannelData(channels[4]!)
      player.addEventListener('userEvent', (...[event, value]) => {
        if (event === 'zelplayerui/user/channel') player.setCurrentChannelData(value.channel)
      })
    },
  },
}

/**
 * Has no `id`: the page adds the one from its query. It stands below `hosts`, which works because
 * `prepare` reads it only when called, after the whole module has run.
 */
export const film = {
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
}
