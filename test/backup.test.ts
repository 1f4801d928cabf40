/** Bought titles saved for good in the running application, with what can go wrong on the way. */
import { spawnSync } from 'node:child_process'
import { mkdir, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { answerFirstQuestion, becomes, eventually } from './application'
import { testUser, type TestUser } from './user'
import { withStore } from './window-store'

/**
 * Drives one user through three tests that build on each other, so their order matters: the first
 * fills `copies` with seven titles, the second adds to them and runs out of room, the third plays
 * one of them with the operator closed. Steps are taken through the window's buttons, while
 * results are read from the store inside the window and from the folders on disk. Since the
 * application works in the background, states are polled with `become` instead of being read once.
 */
let user: TestUser
let copies: string

beforeAll(async () => {
  user = await testUser()
  copies = join(user.home, 'copies')
  await mkdir(copies)
})
afterAll(() => user.leave())

/** The state of each video, by the platform's number of it. */
const statesOf = (videos: readonly string[]) =>
  withStore(
    user.window,
    (store, all) =>
      Object.fromEntries(
        all!.map((id) => {
          // A video without an offline record reads "undefined undefined", which matches no wanted
          // state, so the polling goes on.
          const { status, backupStatus, isDigitalCopy, licenseExpirationDate } =
            store.getters['Contents/getVideoFromVideoId'](id)?.offline ?? {}
          // Both conditions are needed: a digital copy whose expiry is still a number counts as
          // "for a time", and so does a missing expiry, because `Number.isNaN(undefined)` is
          // false.
          const lasts = isDigitalCopy && Number.isNaN(licenseExpirationDate) ? 'for good' : 'for a time'
          return [id, `${status} ${backupStatus}${status === 'FINISHED' ? ` ${lasts}` : ''}`]
        }),
      ),
    videos,
  )

/**
 * The comparison is of JSON text, where the order of keys counts; asking for the videos in the
 * order of `wanted` keeps both sides alike.
 */
const become = (wanted: Record<string, string>) => becomes(wanted, () => statesOf(Object.keys(wanted)))

/** Gives each title one minute: by the catalogue's lengths, a backup asks for a disk with 10 GB of room. */
const shortenTitles = () =>
  withStore(user.window, (store) => {
    const customer = store.getters['Authentication/currentUser']
    for (const video of store.getters['Contents/getAllVideos'](customer, false)) video.duration = 1
  })

test('each title of a backup ends as what it is, also when the application is killed on the way', async () => {
  await answerFirstQuestion(user.window)
  await user.signOnAs('jeanne')
  // Named by their part in the test: already downloaded, downloaded but then provided anew, still
  // downloading when the backup starts, never downloaded, and refused by the server.
  const [here, renewed, coming, missing, refused] = ['V4', 'V12', 'V10', 'V6', 'V7']
  await become({ [here]: 'UNKNOWN UNKNOWN' })
  await user.download(here)
  await user.download(renewed)
  await become({ [here]: 'FINISHED UNKNOWN for a time', [renewed]: 'FINISHED UNKNOWN for a time' })
  const old = user.videos
  // Noted before the backup, to show later that this very folder has moved.
  const [folder] = (await readdir(old)).filter((name) => name.startsWith(here))

  // Set only after the first two downloads have finished, so that it holds up `coming` and not
  // them.
  await user.operator.control.do({ type: 'fault', fault: { address: '.m4s', delay: 10_000 } })
  // Delays `refused`, which a busy machine could otherwise download before the application is killed.
  await user.operator.control.do({ type: 'fault', fault: { address: `${refused}/movie`, delay: 30_000 } })
  await user.operator.control.do({ type: 'provide-anew', article: 'A12' })
  await user.download(coming)
  await become({ [coming]: 'STARTED UNKNOWN' })

  // Set directly: a test can't use the shell's folder chooser.
  await withStore(user.window, (store, path) => store.commit('Parameters/setDownloadFolder', path!), copies)
  // Has to come before the backup is launched, which is when the lengths count.
  await shortenTitles()
  await user.press('Jeanne Orvillac')
  await user.press('Sauvegarder mes copies numériques', 'menuitem')
  await user.press('Commencer la sauvegarde')
  await user.press('Choisir vos contenus')
  // High enough for all tiles to be there.
  await user.window.setViewport({ width: 1280, height: 2400 })
  await user.press('La Guerre des tomates de Pontarcy', 'checkbox')
  await user.press('Les Horlogers de Valmuret', 'checkbox')
  await user.press('Sous la neige, les abeilles', 'checkbox')
  await user.press('L’Œil du souffleur', 'checkbox')
  await user.press('Ceux de la dune morte', 'checkbox')
  await user.press('Séries', 'tab')
  // One checkbox stands for three videos, V211 to V213, which makes eight in all with the five
  // titles above.
  await user.press('Brigade des objets perdus - Saison 1', 'checkbox')
  await user.press('Continuer')
  await user.press('Choisir la qualité minimale pour tous les contenus sélectionnés', 'checkbox')
  await user.press('Lancer le téléchargement')
  await user.window.waitForSelector('::-p-text(Une nouvelle version de la vidéo Sous la neige, les abeilles)')
  await become({
    [here]: 'FINISHED DONE for good',
    [renewed]: 'FINISHED TURNING for a time',
    [coming]: 'STARTED TURNING',
  })
  expect(await readdir(copies)).toEqual([folder])
  expect(await readdir(old)).not.toContain(folder)
  await user.press('Fermer')
  // A finished video would end in "for a time", so this suffix also shows that the old version no
  // longer counts as finished.
  await eventually('the new version is asked for', async () =>
    (await statesOf([renewed]))[renewed]!.endsWith('DOWNLOADING') ? true : undefined,
  )

  // SIGKILL leaves no time to save anything, so the backup can resume only from what was already
  // stored.
  await user.application.stop('SIGKILL')
  await user.operator.control.do({ type: 'end-faults' })
  // Comes after `end-faults`, which would otherwise lift it, and before the start, so that the
  // resumed download meets it.
  await user.operator.control.do({
    type: 'fault',
    fault: { address: `${refused}/movie`, outcome: { type: 'refuse', status: 403, code: 2336 } },
  })
  await user.start()
  await become({
    [here]: 'FINISHED DONE for good',
    [renewed]: 'FINISHED DONE for good',
    [coming]: 'FINISHED DONE for good',
    [missing]: 'FINISHED DONE for good',
    [refused]: 'UNKNOWN UNKNOWN',
    V211: 'FINISHED DONE for good',
    V212: 'FINISHED DONE for good',
    V213: 'FINISHED DONE for a time',
  })
  await user.window.waitForSelector('::-p-text(a déjà été téléchargée sur un autre ordinateur)')
  await user.window.waitForSelector('::-p-text(7 VOD téléchargées)')
  expect(await user.window.$('::-p-text(Les fichiers sélectionnés ont été téléchargés)')).toBeNull()
  // Eight videos less the refused one leave seven folders, and nothing stays behind in the old
  // place.
  expect([await readdir(old), (await readdir(copies)).length]).toEqual([[], 7])
})

/**
 * Tries a mount namespace without real root rights; where `unshare` is absent the status is null,
 * and the test is skipped.
 */
const canMount = spawnSync('unshare', ['-rm', 'true']).status === 0

test.skipIf(!canMount)(
  'a disk without room fails the backup of what it cannot hold, and no film is lost',
  async () => {
    await user.download('V3')
    await become({ V3: 'FINISHED UNKNOWN for a time' })
    await user.application.stop()
    const small = join(user.home, 'small')
    await mkdir(small)
    // `sh -c` takes the argument after the script as `$0`, here the folder `small`, and the
    // application's command as `$@`. `exec` puts the application in the shell's place, so the
    // child's process id is its own.
    const mount = 'mount -t tmpfs -o size=300k none "$0" && exec "$@"'
    await user.start(['unshare', '-rm', 'sh', '-c', mount, small])
    await become({ V2: 'UNKNOWN UNKNOWN', V3: 'FINISHED UNKNOWN for a time' })

    await withStore(user.window, (store, path) => store.commit('Parameters/setDownloadFolder', path!), small)
    await user.backUp('V3')
    await become({ V3: 'FINISHED ERROR for good' })
    await user.backUp('V2')
    const ends = { V2: 'ERROR ERROR', V3: 'FINISHED ERROR for good' }
    await become(ends)
    await user.window.waitForSelector('::-p-text(7 VOD téléchargées)')
    expect(await user.window.$('::-p-text(Les fichiers sélectionnés ont été téléchargés)')).toBeNull()
    const kept = await readdir(copies)
    // The move failed, so the film must still be in its former folder.
    expect(kept).toContainEqual(expect.stringMatching('V3_'))
    // The mount exists only in the application's namespace; from outside, `small` itself would
    // look empty, hence the way through `/proc`.
    expect(await readdir(`/proc/${user.application.child.pid}/root${small}`)).toEqual([
      expect.stringMatching('V2_'),
    ])

    await user.application.stop('SIGKILL')
    await user.start()
    await become(ends)
  },
)

// Has to stay last, as the operator is closed and not started again.
test('a copy plays without a network, without a user and without an end', async () => {
  await user.operator.close()
  await user.application.stop('SIGKILL')
  await user.start()
  await user.press('Mes téléchargements')
  await user.press('Lire Les Horlogers de Valmuret')
  await user.hasPlayed(1)
})
