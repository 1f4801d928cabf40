/** Series and packs in every state that their cards and rows can show. */
import { CommercializationUsage, CsaLevel, OfflineStatus, QUALITY, VideoType } from '@/constants'
import { Pack } from '@/renderer/model/contents/Pack'
import { Season } from '@/renderer/model/contents/Season'
import { Serie } from '@/renderer/model/contents/Serie'
import type { Video } from '@/renderer/model/contents/Video'
import { drawPicture, makeVideo, type Shown } from './titles'

const { Finished, Started, Queued, Unknown } = OfflineStatus

/**
 * Filled as a side effect of `makeSerie` and `makePack` while the two tables below are built. Both
 * lists must therefore be declared above them, and they are complete once this module has loaded.
 */
export const members: Video[] = []
export const seasons: Season[] = []

/**
 * The title also serves as the identifier: the season points to it with `parentId`, and each
 * episode points to the season's id. Two series of the same title would collide.
 */
function makeSerie(title: string, ...episodes: Shown[]): Serie {
  const serie = new Serie(title, title)
  serie.bannerUrl = drawPicture(title, title.length * 31, 800)
  const season = Object.assign(new Season(`${title} 1`, 'Saison 1'), { parentId: title, seasonNumber: 1 })
  episodes.forEach((shown, index) => {
    // The four names repeat, with the number in front telling them apart: a fifth episode would be
    // "5. La crue". `shown` is spread last, so a state can override any of these fields.
    const episode = makeVideo(
      `${index + 1}. ${['La crue', 'Sel', 'Rien que le vent', 'Retour'][index % 4]}`,
      {
        videoType: VideoType.Episode,
        parentId: season.id,
        duration: 52,
        ...shown,
      },
    )
    season.addVideo(episode)
    members.push(episode)
  })
  seasons.push(season)
  return serie
}

/**
 * `listed` is how many films the pack announces, `films` those that really exist as videos.
 */
function makePack(title: string, listed: number, ...films: Shown[]): Pack {
  const pack = new Pack(title, title, drawPicture(title, title.length * 31))
  films.forEach((shown, index) => {
    const film = makeVideo(`${title}, ${index + 1}`, {
      parentId: title,
      synopsis:
        'Un gardien de phare reçoit chaque nuit un signal que personne n’émet. Quand il répond enfin, la mer se retire de trois milles et laisse voir une route pavée, bordée de maisons dont les fenêtres sont allumées.',
      ...shown,
    })
    pack.addVideo(film)
    members.push(film)
  })
  // The rest are known by id only. "Cycle des brumes" lists 5 and has 1 film, so `number` runs
  // from 1 to 4 and adds four ids. When `listed` equals the number of films, nothing is added.
  for (let number = films.length; number < listed; number++) pack.addVideoId(`${title} ${number}`)
  return pack
}

const done: Shown = { status: Finished, progress: 100 }
const copy: Shown = { ...done, isDigitalCopy: true }
/**
 * `makeVideo` would otherwise mark a title without `left` as sold. This field is spread over that
 * default.
 */
const notBought: Shown = { commercializationUsage: CommercializationUsage.Unknwon }

export const seriesByState: [state: string, serie: Serie][] = [
  ['Season partly bought', makeSerie('Les Marais', done, { progress: 0 }, notBought, notBought)],
  ['Nothing downloaded', makeSerie('Hautes Plaines', {}, { availableQuality: QUALITY.HD }, {}, {})],
  ['Downloading', makeSerie('Le Quai', done, { status: Started, progress: 30 }, { status: Queued }, {})],
  ['All queued', makeSerie('Archipel', { status: Queued }, { status: Queued })],
  ['Digital copies', makeSerie('Minuit moins le quart', copy, copy)],
]

export const packsByState: [state: string, pack: Pack][] = [
  [
    'Pack',
    makePack(
      'Trilogie des phares',
      3,
      { ...done, left: 3e8, played: 0.4 },
      { csa: CsaLevel.Csa10 },
      {
        status: Started,
        progress: 61,
      },
    ),
  ],
  ['Pack, one film at hand', makePack('Cycle des brumes', 5, copy)],
  ['Nothing downloaded', makePack('Deux étés', 2, { status: Unknown }, {})],
]
