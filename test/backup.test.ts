/** Bought titles saved for good in the running application, with what can go wrong on the way. */
import { spawnSync } from 'node:child_process'
import { mkdir, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { answerFirstQuestion, eventually, temporaryHome, type Application } from './application'
import { testOperator, type TestOperator } from './operator'
import { withStore } from './window-store'

let operator: TestOperator
let home: Awaited<ReturnType<typeof temporaryHome>>
let application: Application
let window: Page

beforeAll(async () => {
  operator = await testOperator()
  home = await temporaryHome()
  await mkdir(join(home.path, 'Videos'))
  await mkdir(join(home.path, 'copies'))
  await start()
})
afterAll(async () => {
  await application.stop()
  await operator.close()
  await home.remove()
})

async function start(within?: string[]): Promise<void> {
  application = await operator.startApplication(home.path, within)
  window = await application.page('/index.html')
}

/** By the platform's number of the video. */
const statesOf = (videos: readonly string[]) =>
  withStore(
    window,
    (store, all) =>
      Object.fromEntries(
        all!.map((id) => {
          const { status, backupStatus, isDigitalCopy, licenseExpirationDate } =
            store.getters['Contents/getVideoFromVideoId'](id)?.offline ?? {}
          const lasts = isDigitalCopy && Number.isNaN(licenseExpirationDate) ? 'for good' : 'for a time'
          return [id, `${status} ${backupStatus}${status === 'FINISHED' ? ` ${lasts}` : ''}`]
        }),
      ),
    videos,
  )

const become = async (wanted: Record<string, string>) => {
  const look = () => statesOf(Object.keys(wanted))
  await eventually('the videos’ states', async () =>
    JSON.stringify(await look()) === JSON.stringify(wanted) ? true : undefined,
  ).catch(async (error: Error) => {
    throw new Error(`${error.message}, but ${JSON.stringify(await look())}`, { cause: error })
  })
}

const download = (id: string) =>
  withStore(
    window,
    (store, videoId) =>
      void store.dispatch('Contents/download', {
        video: store.getters['Contents/getVideoFromVideoId'](videoId!)!,
      }),
    id,
  )

const backUp = (id: string) =>
  withStore(
    window,
    (store, videoId) =>
      void store.dispatch('Contents/backupVideos', [
        store.getters['Contents/getVideoFromVideoId'](videoId!)!,
      ]),
    id,
  )

const press = (name: string, role = 'button') =>
  window.locator(`::-p-aria([name="${name}"][role="${role}"])`).click()

test('each title of a backup ends as what it is, also when the application is killed on the way', async () => {
  await answerFirstQuestion(window)
  await withStore(window, (store) => store.dispatch('Authentication/goLogin'))
  const signOn = await application.page('/sso/page')
  await (await signOn.waitForSelector('button[value=jeanne]'))!.click()
  const [here, renewed, coming, missing, refused] = ['V4', 'V12', 'V10', 'V6', 'V7']
  await become({ [here]: 'UNKNOWN UNKNOWN' })
  await download(here)
  await download(renewed)
  await become({ [here]: 'FINISHED UNKNOWN for a time', [renewed]: 'FINISHED UNKNOWN for a time' })
  const old = join(home.path, 'Videos/wnx')
  const copies = join(home.path, 'copies')
  const [folder] = (await readdir(old)).filter((name) => name.startsWith(here))

  await operator.control.do({ type: 'fault', fault: { address: '.m4s', delay: 10_000 } })
  await operator.control.do({ type: 'provide-anew', article: 'A12' })
  await download(coming)
  await become({ [coming]: 'STARTED UNKNOWN' })

  // The folder chooser is the shell's own business.
  await withStore(window, (store, path) => store.commit('Parameters/setDownloadFolder', path!), copies)
  await press('Jeanne Orvillac')
  await press('Sauvegarder mes copies numériques', 'menuitem')
  await press('Commencer la sauvegarde')
  await press('Choisir vos contenus')
  // High enough for all tiles to be there.
  await window.setViewport({ width: 1280, height: 2400 })
  await press('La Guerre des tomates de Pontarcy', 'checkbox')
  await press('Les Horlogers de Valmuret', 'checkbox')
  await press('Sous la neige, les abeilles', 'checkbox')
  await press('L’Œil du souffleur', 'checkbox')
  await press('Ceux de la dune morte', 'checkbox')
  await press('Séries', 'tab')
  await press('Brigade des objets perdus - Saison 1', 'checkbox')
  await press('Continuer')
  await press('Choisir la qualité minimale pour tous les contenus sélectionnés', 'checkbox')
  await press('Lancer le téléchargement')
  await window.waitForSelector('::-p-text(Une nouvelle version de la vidéo Sous la neige, les abeilles)')
  await become({
    [here]: 'FINISHED DONE for good',
    [renewed]: 'FINISHED TURNING for a time',
    [coming]: 'STARTED TURNING',
  })
  expect(await readdir(copies)).toEqual([folder])
  expect(await readdir(old)).not.toContain(folder)
  await press('Fermer')
  await eventually('the new version is asked for', async () =>
    (await statesOf([renewed]))[renewed]!.endsWith('DOWNLOADING') ? true : undefined,
  )

  await application.stop('SIGKILL')
  await operator.control.do({ type: 'end-faults' })
  await operator.control.do({
    type: 'fault',
    fault: { address: `${refused}/movie`, outcome: { type: 'refuse', status: 403, code: 2336 } },
  })
  await start()
  await become({
    [here]: 'FINISHED DONE for good',
    [renewed]: 'FINISHED DONE for good',
    [coming]: 'FINISHED DONE for good',
    [missing]: 'FINISHED DONE for good',
    [refused]: 'UNKNOWN UNKNOWN',
    V211: 'FINISHED DONE for good',
    V212: 'FINISHED DONE for good',
    V213: 'FINISHED UNKNOWN for a time',
  })
  await window.waitForSelector('::-p-text(a déjà été téléchargée sur un autre ordinateur)')
  await window.waitForSelector('::-p-text(6 VOD téléchargées)')
  expect(await window.$('::-p-text(Les fichiers sélectionnés ont été téléchargés)')).toBeNull()
  expect([await readdir(old), (await readdir(copies)).length]).toEqual([[], 7])
})

const canMount = spawnSync('unshare', ['-rm', 'true']).status === 0

test.skipIf(!canMount)(
  'a disk without room fails the backup of what it cannot hold, and no film is lost',
  async () => {
    await download('V3')
    await become({ V3: 'FINISHED UNKNOWN for a time' })
    await application.stop()
    const small = join(home.path, 'small')
    await mkdir(small)
    const mount = 'mount -t tmpfs -o size=300k none "$0" && exec "$@"'
    await start(['unshare', '-rm', 'sh', '-c', mount, small])
    await become({ V2: 'UNKNOWN UNKNOWN', V3: 'FINISHED UNKNOWN for a time' })

    await withStore(window, (store, path) => store.commit('Parameters/setDownloadFolder', path!), small)
    await backUp('V3')
    await become({ V3: 'FINISHED ERROR for good' })
    await backUp('V2')
    const ends = { V2: 'ERROR ERROR', V3: 'FINISHED ERROR for good' }
    await become(ends)
    await window.waitForSelector('::-p-text(6 VOD téléchargées)')
    expect(await window.$('::-p-text(Les fichiers sélectionnés ont été téléchargés)')).toBeNull()
    const kept = await readdir(join(home.path, 'copies'))
    expect(kept).toContainEqual(expect.stringMatching('V3_'))
    expect(await readdir(`/proc/${application.child.pid}/root${small}`)).toEqual([
      expect.stringMatching('V2_'),
    ])

    await application.stop('SIGKILL')
    await start()
    await become(ends)
  },
)

test('a copy plays without a network, without a user and without an end', async () => {
  await operator.close()
  await application.stop('SIGKILL')
  await start()
  await press('Mes téléchargements')
  await press('Lire Les Horlogers de Valmuret')
  await window.waitForFunction(() => Number(document.querySelector('video')?.currentTime) > 1)
})
