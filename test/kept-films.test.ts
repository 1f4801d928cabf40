/** A film on this machine stays until the download that replaces it is whole. */
import { readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import type { Fault } from '../operator/http/faults'
import { becomes } from './application'
import { testCustomer, type TestUser } from './user'
import { withStore } from './window-store'

/** By the platform's numbers of the videos. */
const titles = {
  V4: 'Les Horlogers de Valmuret',
  V6: 'Ceux de la dune morte',
  V7: 'La Guerre des tomates de Pontarcy',
  V10: 'L’Œil du souffleur',
  V12: 'Sous la neige, les abeilles',
  V15: 'Les Géomètres du vide',
}
type Film = keyof typeof titles

/**
 * All tests share this one running application and its signed-in customer. Each test works with a
 * film of its own, so that what one leaves on the disk does not become the starting point of
 * another.
 */
let user: TestUser
beforeAll(async () => {
  user = await testCustomer()
})
// Runs even when a test fails between losing the network and getting it back. Without it, one such
// failure would take the tests after it down as well.
afterEach(() => user.regainNetwork())
afterAll(() => user.leave())

const fault = (each: Fault) => user.operator.control.do({ type: 'fault', fault: each })

/** `atLast` runs just before the user confirms. */
async function replaceQuality(film: Film, atLast?: () => Promise<void>): Promise<void> {
  await user.press('Mes téléchargements', 'tab')
  await user.window.locator(`#${film} [aria-label="Plus d'actions"]`).click()
  await user.window.locator('::-p-text(Remplacer la qualité)').click()
  await user.window.locator('::-p-text(Minimale)').click()
  // The menu and the choice of quality are through by now, so whatever `atLast` changes is first
  // met by what the confirmation sets off.
  await atLast?.()
  await user.press('Remplacer le téléchargement')
}

const play = (film: Film) => user.play(titles[film])

async function stopPlaying(): Promise<void> {
  await user.window.mouse.move(300, 300)
  // A second point that differs from the first, so that the pointer really moves even if it
  // already rested at 300, 300.
  await user.window.mouse.move(310, 300)
  await user.window.locator('::-p-text(Retour)').click()
}

/**
 * The function runs in the window and cannot see this scope, hence the id goes in as an argument.
 * `void` drops the promise of the dispatch: the test goes on while the check may still be running,
 * and can close the message itself.
 */
const checkLicence = (videoId: string) =>
  withStore(
    user.window,
    (store, id) =>
      void store.dispatch('Contents/checkLicenceExpiration', {
        videos: [store.getters['Contents/getVideoFromVideoId'](id!)!],
      }),
    videoId,
  )

test.each<[string, Film, string, { status: number; code: number }]>([
  ['film', 'V4', 'its ticket is no longer valid', { status: 400, code: 2355 }],
  ['digital copy', 'V6', 'another computer has it', { status: 403, code: 2336 }],
])('a %s (%s) stays when it does not come in another quality, since %s', async (kind, film, _, refusal) => {
  await user.download(film, kind === 'digital copy')
  await user.sees(film, 'FINISHED medium')
  const before = await user.films()
  // Set after the first download has finished, which would otherwise meet the refusal itself. One
  // refusal is enough, as it hits the request with which the replacement begins.
  await fault({ address: `${film}/movie`, times: 1, outcome: { type: 'refuse', ...refusal } })
  await replaceQuality(film)
  await user.press('Fermer')
  await user.sees(film, 'FINISHED medium')
  // The smallest quality was asked for, yet the list must equal the one taken before: a lost film
  // and a left-over of the failed attempt would both show here.
  expect(await user.films()).toEqual(before)
  await play(film)
  await stopPlaying()
})

test('a film that is to come in another quality plays while the network is gone, and comes after that', async () => {
  await user.download('V10')
  await user.sees('V10', 'FINISHED medium')
  await replaceQuality('V10', () => user.loseNetwork())
  await play('V10')
  await stopPlaying()
  // Nothing is pressed from here on. The replacement confirmed without a network has to go ahead
  // by itself, and the label turns from `medium` to `minimum`.
  await user.regainNetwork()
  await user.sees('V10', 'FINISHED minimum')
})

const licences = (seconds: number) =>
  user.operator.control.do({ type: 'scenario', change: { licence: { type: 'lasts', seconds } } })

test('a film whose licence is good plays on while a new version of it comes', async () => {
  // Ends in 20 days, which is soon enough for the application to renew it.
  await licences(20 * 86_400)
  await user.download('V7')
  await user.sees('V7', 'FINISHED medium')
  // The short term is taken back before the check, so that it applies to the first licence and not
  // to the one fetched with the new version.
  await user.operator.control.do({ type: 'scenario', change: { licence: null } })
  await user.operator.control.do({ type: 'provide-anew', article: 'A7' })
  // Must follow the first download, which would be slowed down too. Each held fragment keeps the
  // new version unfinished while the old film plays.
  await fault({ address: '.m4s', delay: 20_000 })
  await play('V7')
  await checkLicence('V7')
  await user.press('Fermer')
  await user.sees('V7', 'STARTED medium')
  await user.window.$eval('video', (video) => void (video.currentTime = 16))
  await user.hasPlayed(17)
  await stopPlaying()
})

test('a film whose licence has ended is watched in its new version while that comes', async () => {
  await licences(1)
  await user.download('V15')
  await user.sees('V15', 'FINISHED medium')
  await user.operator.control.do({ type: 'scenario', change: { licence: null } })
  await user.operator.control.do({ type: 'provide-anew', article: 'A15' })
  // Holds back only the English sound, which nobody listens to: the download can be watched, but does not end.
  await fault({ address: '/audio-eng/', delay: 60_000 })
  await checkLicence('V15')
  await user.press('Fermer')
  await user.sees('V15', 'STARTED medium')
  await play('V15')
  // Looked at again after playing has begun: still `STARTED` means that the film was watched from
  // an unfinished download.
  await user.sees('V15', 'STARTED medium')
  await stopPlaying()
})

test('a film whose disk has lost a part of it says so, and has it again', async () => {
  await user.download('V12')
  await user.sees('V12', 'FINISHED medium')
  const folder = (await readdir(user.videos)).find((name) => name.startsWith('V12_'))!
  const picture = join(user.videos, folder, 'video-540')
  // Read before anything is removed, since this list is what the folder must come back to at the
  // end.
  const files = await readdir(picture)
  // Takes away the files whose names begin with 1 to 9. The folder and its other files stay, so
  // the film is damaged rather than gone.
  for (const name of files.filter((each) => /^[1-9]/.test(each))) await rm(join(picture, name))
  await play('V12')
  await user.window.waitForSelector('::-p-text(Un des fichiers est manquant)')
  await user.press('Fermer')
  await becomes(files, () => readdir(picture))
  await user.sees('V12', 'FINISHED medium')
})
