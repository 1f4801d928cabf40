/*
 * Checks what the card of a series or pack says about its videos as a group: the count in the
 * subtitle, the marks, the menu and the question before removal. The videos are built from bare
 * download states, and the total is passed separately because a collection can have more titles
 * than the videos at hand. Expected texts are in French, with the wording of packs in the table
 * and that of series elsewhere.
 */
import { expect, test } from 'vitest'
import { OfflineStatus, QUALITY, REQUESTED_QUALITY } from '@/constants'
import { Video } from '@/renderer/model/contents/Video'
import { collectionCard, collectionRemovalQuestion, packTexts, serieTexts } from './collection-rules'

/**
 * `Error` is the download status throughout these tests and hides the global class.
 */
const { Unknown, Error, Queued, Started, Finished } = OfflineStatus

/**
 * The index serves as the id, so ids are distinct within one call but repeat between calls.
 */
const videos = (...states: OfflineStatus[]) =>
  states.map((status, index) => {
    const video = new Video(String(index))
    video.offline.status = status
    return video
  })

test('a collection says what is downloaded of it, and offers what can be done with all of it', () => {
  const all = 'Télécharger tous les films'
  const replace = 'Remplacer la qualité vidéo des films téléchargés'
  const remove = 'Supprimer tous les films téléchargés'
  const open = 'Voir les films disponibles'
  // The subtitle counts against `total`, not the list: two finished videos of 5 give "2/5", with
  // the plural following the first number. The marks are the number of running downloads,
  // "waiting" and the sign. Two queued videos wait, but one queued beside one started does not. An
  // empty collection gets the menu of a complete one.
  const cases: [
    states: OfflineStatus[],
    total: number,
    isOnline: boolean,
    subtitle: string,
    marks: string,
    menu: string[],
  ][] = [
    [[Unknown, Error], 2, true, '2 vidéos disponibles', '', [all, open]],
    [[Unknown], 1, false, '1 vidéo disponible', '', [open]],
    [[Queued, Queued, Error], 5, true, '0/5 vidéo téléchargée', '2 waiting', [all, remove, open]],
    [[Finished, Queued, Started], 3, true, '1/3 vidéo téléchargée', '2 Téléchargé', [all, remove, open]],
    [[Finished, Started], 3, false, '1/3 vidéo téléchargée', '1 Téléchargé', [remove, open]],
    [[Finished, Finished], 5, true, '2/5 vidéos téléchargées', 'Téléchargé', [replace, remove, open]],
    [[Finished, Finished], 2, false, '2/2 vidéos téléchargées', 'Téléchargé', [remove, open]],
    [[], 0, true, '0 vidéo disponible', '', [replace, remove, open]],
  ]
  for (const [states, total, isOnline, ...expected] of cases) {
    const card = collectionCard(videos(...states), total, packTexts, { isOnline, isRemoving: false })
    // Falsy entries are filtered out before joining, so a count of 0 leaves no mark.
    const marks = [card.downloading, card.isWaiting && 'waiting', card.sign?.tooltip]
    const menu = card.menu.map(({ label }) => label)
    expect([card.subtitle, marks.filter(Boolean).join(' '), menu], states.join()).toEqual(expected)
  }
})

test('only the videos of his own household are replaced', () => {
  const [own, lent] = videos(Finished, Finished) as [Video, Video]
  lent.lent = 'freely'
  const offer = (...members: Video[]) => {
    const card = collectionCard(members, 2, serieTexts, { isOnline: true, isRemoving: false })
    return [card.replaceable, card.menu.map(({ action }) => action)]
  }
  // One video of his own is enough to keep the entry for changing the quality, and the lent one is
  // left out of what it acts on.
  expect(offer(own, lent)).toEqual([[own], ['changeQuality', 'remove', 'open']])
  // With nothing but a lent video that entry goes, while removal is still offered.
  expect(offer(lent)).toEqual([[], ['remove', 'open']])
})

test('a collection is marked only for what holds for all of its videos', () => {
  const [copy, film] = videos(Finished, Unknown) as [Video, Video]
  copy.offline.isDigitalCopy = true
  copy.downloadQuality = REQUESTED_QUALITY.MAXIMUM
  film.availableQuality = QUALITY.HD
  const marks = (...members: Video[]) => {
    const { sign, isHD } = collectionCard(members, 2, serieTexts, { isOnline: true, isRemoving: false })
    return [sign?.tooltip, isHD]
  }
  // Alone, the copy gives its own sign. Beside a film that is not a digital copy, the sign falls
  // back to the general one for downloads.
  expect(marks(copy)).toEqual(['Copie numérique', true])
  expect(marks(copy, film)).toEqual(['Téléchargé', true])
  // A single video in SD is enough to take the HD mark from the whole collection.
  film.availableQuality = QUALITY.SD
  expect(marks(copy, film)).toEqual(['Téléchargé', false])
  // The title is escaped as in the question for a single video. The `s` flag lets the pattern
  // match across line breaks in the text.
  expect(collectionRemovalQuestion('<i>', serieTexts, true)).toMatch(/&lt;i&gt;.*plus client/s)
})
