/** Downloads that replace others: the earlier film stays until the new one is whole, and that is not forgotten. */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { answerFirstQuestion, becomes } from './application'
import { testUser, type TestUser } from './user'
import { withStore } from './window-store'

/** By the platform's numbers of the videos. */
const [film, copy, renewed] = ['V4', 'V6', 'V12']

/**
 * The tests build on one another: the second needs the film in the minimum quality and the copy as
 * the first leaves them, and the third expects both on the disk. They can't be reordered or run
 * singly.
 */
let user: TestUser
beforeAll(async () => {
  user = await testUser()
  await answerFirstQuestion(user.window)
  await user.signOnAs('jeanne')
  await become(film, 'UNKNOWN film medium UNKNOWN')
})
afterAll(() => user.leave())

const stateOf = (videoId: string) =>
  withStore(
    user.window,
    (store, id) => {
      // The state is one line of status, kind, quality and backup status. An unknown video does
      // not throw but reads "undefined film undefined undefined".
      const { offline, downloadQuality } = store.getters['Contents/getVideoFromVideoId'](id!) ?? {}
      const kind = offline?.isDigitalCopy ? 'copy' : 'film'
      return `${offline?.status} ${kind} ${downloadQuality} ${offline?.backupStatus}`
    },
    videoId,
  )
const become = (videoId: string, state: string) => becomes(state, () => stateOf(videoId))

test('films come in another quality, also when the application is killed on the way, and the old ones go last', async () => {
  await user.download(film)
  await user.download(copy, true)
  await become(film, 'FINISHED film medium UNKNOWN')
  await become(copy, 'FINISHED copy medium UNKNOWN')

  // Ten seconds for a fragment keep both replacements at STARTED while the test looks at the disk.
  await user.operator.control.do({ type: 'fault', fault: { address: '.m4s', delay: 10_000 } })
  await user.downloadIn('minimum', film, copy)
  await become(film, 'STARTED film minimum UNKNOWN')
  await become(copy, 'STARTED copy minimum UNKNOWN')
  // Each number appears twice, once for the old version and once for the one on its way.
  expect(await user.films()).toEqual([film, film, copy, copy])
  await user.application.stop('SIGKILL')
  // Ended before the start, so that the resumed downloads can finish without the delay.
  await user.operator.control.do({ type: 'end-faults' })
  await user.start()
  await become(film, 'FINISHED film minimum UNKNOWN')
  await become(copy, 'FINISHED copy minimum UNKNOWN')
  // Polled, since the old versions may go a moment after the new ones are reported as finished.
  await becomes([film, copy], () => user.films())
})

test('who stops a replacement keeps his film, and who removes the film is rid of both', async () => {
  await user.operator.control.do({ type: 'fault', fault: { address: '.m4s', delay: 10_000 } })
  const replace = async () => {
    await user.downloadIn('medium', film)
    await become(film, 'STARTED film medium UNKNOWN')
  }
  await replace()
  await user.press('Mes téléchargements', 'tab')
  await user.window.locator(`#${film} [aria-label="Plus d'actions"]`).click()
  await user.window.locator('::-p-text(Annuler le téléchargement)').click()
  await user.window.waitForSelector('::-p-text(La vidéo déjà téléchargée reste)')
  await user.press('OK')
  // The state falls back to the old version with its own quality, and the disk loses just the
  // unfinished one.
  await become(film, 'FINISHED film minimum UNKNOWN')
  await becomes([film, copy], () => user.films())

  await replace()
  await user.window.locator('.download-indicator button').click()
  await user.window.locator('[aria-label="Supprimer Les Horlogers de Valmuret"]').click()
  await user.press('OK')
  // Removing the film in the midst of its replacement takes both versions; the copy, which was not
  // touched, stays.
  await becomes([copy], () => user.films())
  await user.operator.control.do({ type: 'end-faults' })
  // Shows that nothing of the removed replacement hinders a new download, and gives the next test
  // its film back.
  await user.download(film)
  await become(film, 'FINISHED film medium UNKNOWN')
})

test('a film is there, and plays, until the new version that its backup needs is whole', async () => {
  await user.download(renewed)
  await become(renewed, 'FINISHED film medium UNKNOWN')
  // From here on a backup needs a newer version than the one on the disk, which the message in
  // backUp announces.
  await user.operator.control.do({ type: 'provide-anew', article: 'A12' })
  const backUp = async () => {
    await user.backUp(renewed)
    await user.window.waitForSelector('::-p-text(Une nouvelle version de la vidéo)')
  }

  await backUp()
  // Makes the request for the new version fail, so the backup ends in ERROR while the old film
  // must remain FINISHED.
  const refusal = {
    address: `${renewed}/movie`,
    outcome: { type: 'refuse', status: 500, code: 2349 },
  } as const
  await user.operator.control.do({ type: 'fault', fault: refusal })
  await user.press('Fermer')
  await user.window.waitForSelector('::-p-text(a échoué)')
  await user.press('Fermer')
  await user.press('Revenir à l’accueil')
  await become(renewed, 'FINISHED film medium ERROR')

  // Lifts the refusal first; with it still in force the second attempt would fail like the first.
  await user.operator.control.do({ type: 'end-faults' })
  await user.operator.control.do({ type: 'fault', fault: { address: '.m4s', delay: 10_000 } })
  await backUp()
  await user.press('Fermer')
  await become(renewed, 'STARTED copy medium DOWNLOADING')
  await user.application.stop('SIGKILL')
  await user.start()
  // The same line as before the kill: the restarted application still knows that this download
  // serves a backup.
  await become(renewed, 'STARTED copy medium DOWNLOADING')
  expect(await user.films()).toEqual([renewed, renewed, film, copy])
  await user.press('Mes téléchargements', 'tab')
  // The new version is still held up by the delay, so what plays is the old one.
  await user.press('Lire Sous la neige, les abeilles')
  await user.hasPlayed(1)
  // The end of the film would close the player.
  await user.window.$eval('video', (video) => video.pause())

  await user.operator.control.do({ type: 'end-faults' })
  await become(renewed, 'FINISHED copy medium DONE')
  // The new version is whole, yet the old one stays as long as the player is open on it. Leaving
  // the player is what lets it go.
  expect(await user.films()).toEqual([renewed, renewed, film, copy])
  await user.window.mouse.move(300, 300)
  await user.window.mouse.move(310, 300)
  await user.window.locator('::-p-text(Retour)').click()
  await becomes([renewed, film, copy], () => user.films())
})
