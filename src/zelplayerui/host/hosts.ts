/** The hosts that the player serves, with made-up data. A function prepares the player for its host. */
import type ZelPlayerUI from '..'
import { CsaLevel, ServiceType, VideoType } from '..'
import { channels } from './channels'

type Player = InstanceType<typeof ZelPlayerUI>
export interface Host {
  name: string
  type: ServiceType
  prepare?: (player: Player) => void
}

export const hosts: Record<string, Host> = {
  film: { name: 'Film', type: ServiceType.ONDEMAND },
  light: { name: 'Film, peu de commandes', type: ServiceType.ONDEMANDLIGHT },
  live: {
    name: 'Direct',
    type: ServiceType.LIVE,
    prepare(player) {
      player.setChannelsData(channels)
      player.setCurrentChannelData(channels[4]!)
      player.addEventListener('userEvent', (...[event, value]) => {
        if (event === 'zelplayerui/user/channel') player.setCurrentChannelData(value.channel)
      })
    },
  },
}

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
