/*
 * Checks the rules that turn a video's download state and the surrounding flags into a card's
 * button, marks, menu and texts, and the wording of the question before a removal. The tests build
 * a video with `film`, lay a few changed flags over the shared defaults and compare the plain
 * result, so no component is mounted. Labels are compared in French, as the user reads them.
 */
import { expect, test } from 'vitest'
import { CommercializationUsage, OfflineStatus, VideoType } from '@/constants'
import { replaceDownload } from '@/renderer/model/contents/replaced-downloads'
import { Video } from '@/renderer/model/contents/Video'
import { type CardFlags, removalQuestion, videoCard } from './card-rules'

const HOUR = 3_600_000
/**
 * The defaults describe a connected machine with nothing being removed. A `remainingTime` of 0
 * makes a rental with an end date count as expired unless a test overrides it.
 */
const flags: CardFlags = {
  networkOnline: true,
  isOffline: false,
  isRemoving: false,
  remainingTime: 0,
  readyToPlayThreshold: 5,
  firstDay: 48 * HOUR,
}

/**
 * A film that is neither rented nor lent unless the test changes it, with the given state written
 * into its download record.
 */
function film(status: OfflineStatus, progress = 0): Video {
  const video = new Video('1', 'Corbeval', 'https://images/cover')
  video.videoType = VideoType.Movie
  Object.assign(video.offline, { status, downloadProgress: progress })
  return video
}

test('a card offers what the state of the download allows', () => {
  // `Error` is the download status here and hides the global class of that name within this test.
  const { Unknown, Removed, Creating, Created, Queued, Started, Stopped, Broken, Error, Finished } =
    OfflineStatus
  const away = { networkOnline: false }
  const offline = { isOffline: true }
  const removing = { isRemoving: true }
  const cancel = 'remove: Annuler le téléchargement'
  const running = ['pause: Mettre en pause le téléchargement', cancel]
  const paused = ['resume: Reprendre le téléchargement', cancel]
  const failed = ['resume: Relancer le téléchargement', cancel]
  const replace = 'chooseQuality: Remplacer la qualité vidéo du film téléchargé'
  const remove = 'remove: Supprimer le film téléchargé'

  // The ring is written as "action: label", and the marks are joined in the order disabled,
  // waiting, play. Around the threshold of 5, a progress of 4.9 can't be played and 5 can. A
  // missing network leaves the ring enabled, while the offline mode disables it; either one takes
  // the change of quality out of a finished film's menu.
  const cases: [
    status: OfflineStatus,
    progress: number,
    flags: Partial<CardFlags>,
    ring: string | undefined,
    marks: string,
    menu: string[],
  ][] = [
    [Unknown, 0, {}, 'chooseQuality: Télécharger Corbeval', '', ['chooseQuality: Télécharger']],
    [Removed, 0, {}, 'chooseQuality: Télécharger Corbeval', '', ['chooseQuality: Télécharger']],
    [Creating, 0, {}, 'pause: Mettre en pause le téléchargement Corbeval', 'waiting', running],
    [Created, 0, {}, 'pause: Mettre en pause le téléchargement Corbeval', '', running],
    [Queued, 0, {}, 'pause: Mettre en pause le téléchargement Corbeval', 'waiting', running],
    [Started, 4.9, {}, 'pause: Mettre en pause le téléchargement Corbeval', '', running],
    [Started, 5, {}, 'pause: Mettre en pause le téléchargement Corbeval', 'play', running],
    [Started, 5, offline, 'pause: Mettre en pause le téléchargement Corbeval', 'disabled play', running],
    [Started, 5, removing, 'pause: Mettre en pause le téléchargement Corbeval', 'waiting', running],
    [Stopped, 0, {}, 'resume: Reprendre le téléchargement Corbeval', '', paused],
    [Broken, 60, away, 'resume: Reprendre le téléchargement Corbeval', 'play', paused],
    [Error, 60, {}, 'resume: Relancer le téléchargement Corbeval', 'play', failed],
    [Finished, 100, {}, undefined, 'play', [replace, remove]],
    [Finished, 100, away, undefined, 'play', [remove]],
    [Finished, 100, offline, undefined, 'play', [remove]],
    [Finished, 100, removing, undefined, 'waiting', [replace, remove]],
  ]
  for (const [status, progress, given, ring, marks, menu] of cases) {
    // The flags of the case come last, so they replace the defaults.
    const card = videoCard(film(status, progress), { ...flags, ...given })
    const seen = [
      card.ring?.state.disabled && 'disabled',
      card.isWaiting && 'waiting',
      card.canPlay && 'play',
    ]
    // The second argument names the status, progress and flags in the failure message, since all
    // cases run in one test.
    expect(
      {
        ring: card.ring && `${card.ring.action}: ${card.ring.label}`,
        marks: seen.filter(Boolean).join(' '),
        menu: card.menu.map(({ action, label }) => `${action}: ${label}`),
      },
      `${status} at ${progress} %, ${JSON.stringify(given)}`,
    ).toEqual({ ring, marks, menu })
  }
})

test('who cancels the download of another version is not asked about his film', () => {
  const video = film(OfflineStatus.Finished, 100)
  video.offline.id = 'download'
  // From here on the video counts as a running download and also has a `keptFilm`. That turns the
  // action behind the cancel entry from `remove` into `giveUpReplacement`, while pausing stays as
  // it is.
  replaceDownload(video)
  const actions = videoCard(video, flags).menu.map(({ action }) => action)
  expect(actions).toEqual(['pause', 'giveUpReplacement'])
})

test('a card says how long its video can be watched, and whether it is here as a whole', () => {
  // The same video is changed step by step, so each expectation builds on the changes above it.
  const video = film(OfflineStatus.Finished, 100)
  expect(videoCard(video, flags)).toMatchObject({
    availability: 'Visionnage à volonté',
    sign: { tooltip: 'Téléchargé' },
  })

  video.commercializationUsage = CommercializationUsage.Rent
  // A rental without an end date gets an empty text, not the one for expired rights.
  expect(videoCard(video, flags).availability).toBe('')
  // The rule only asks whether there is an end date. How much time is left comes from
  // `remainingTime`, which is 0 in the defaults, hence the expired text.
  video.maxWatchingDate = 1
  expect(videoCard(video, flags).availability).toBe('Droits expirés')
  video.offline.isDigitalCopy = true
  // 11.5 hours lie below the 48 from which days are counted, so the text is in hours, and the half
  // hour is shown as a full one: 12h.
  expect(videoCard(video, { ...flags, remainingTime: 11.5 * HOUR })).toMatchObject({
    availability: 'Disponible encore 12h',
    sign: { tooltip: 'Copie numérique' },
  })

  // Once its download data is reset the video is no longer finished, so the sign goes.
  video.initOfflineData()
  expect(videoCard(video, flags)).toMatchObject({ sign: undefined })
})

test('before a removal the user reads what he can lose by it', () => {
  const rental = film(OfflineStatus.Finished)
  // The question is shown as markup, so the title's own tags and ampersand must arrive escaped, or
  // they would be rendered as part of the dialog.
  rental.title = '<b>Trois & clés</b>'
  rental.commercializationUsage = CommercializationUsage.Rent
  const away = { ...flags, networkOnline: false }
  expect(removalQuestion(rental, flags, false)).toContain('&lt;b&gt;Trois &amp; clés&lt;/b&gt;')
  expect(removalQuestion(rental, flags, false)).not.toContain('hors-ligne')
  expect(removalQuestion(rental, away, false)).toContain('hors-ligne')
  // The film is not rented, so being without a network adds no warning.
  expect(removalQuestion(film(OfflineStatus.Finished), away, false)).not.toContain('hors-ligne')
  // A frozen application takes precedence: the rental is also offline here, yet the text for the
  // frozen state is chosen.
  expect(removalQuestion(rental, away, true)).toContain('plus client')
})
