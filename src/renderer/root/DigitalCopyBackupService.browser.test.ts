/*
 * Drives the backup wizard in a real browser, from the choice of titles to the page about the end.
 * `start` mounts an empty app with a test store and a router, then connects the singleton service
 * to them; the tests open the wizard through the service or the bus and act on it by its French
 * labels. The store's `backupVideos` action is a spy, so the tests end at the videos handed over.
 * Library and disk are made up, and swapping the library stands for a refresh.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createMemoryHistory, createRouter } from 'vue-router'
import {
  CommercializationUsage,
  type DigitalCopyBackupStatus,
  type OfflineStatus,
  VideoType,
} from '@/constants'
import { rememberBackup } from '@/renderer/business/content/backup-request'
import { Events } from '@/renderer/events'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import { Season } from '@/renderer/model/contents/Season'
import { Video } from '@/renderer/model/contents/Video'
import { followFilms } from '@/renderer/services/after-film'
import { queueActions } from '@/renderer/store/contents/actions/queue'
import { createLibraryStore } from '@/renderer/testing/library-store'
import { show } from '@/renderer/testing/show'
import { bus } from '@/renderer/utils/bus'
import { DiskService } from '@/renderer/utils/DiskService'
import { DigitalCopyBackupService } from './DigitalCopyBackupService'

const { Sell, Rent } = CommercializationUsage
const service = DigitalCopyBackupService.getInstance()

interface Given {
  status?: OfflineStatus
  backupStatus?: DigitalCopyBackupStatus
  isDigitalCopy?: boolean
  usage?: CommercializationUsage
  season?: string
}

function video(id: string, { usage = Sell, season, ...offline }: Given = {}): Video {
  const made = Object.assign(new Video(id, id, '', id, id), {
    householdId: 'H1',
    ticketId: id,
    commercializationUsage: usage,
    videoType: season ? VideoType.Episode : VideoType.Movie,
    parentId: season,
  })
  // The offline id is filled only along with a status: 'Corbeval' gets an empty one, 'Odessane'
  // its own.
  Object.assign(made.offline, { id: offline.status ? id : '', ...offline })
  return made
}

/** Made of new objects at each call, as after a refresh of the library. */
function library(): ContentStore {
  // The season lists three episodes in different states: E1 is saved already, E2 is bought and not
  // downloaded, E3 is rented.
  const season = Object.assign(new Season('S1', 'Saison 1'), { householdId: 'H1' })
  for (const id of ['E1', 'E2', 'E3']) season.addVideoId(id)
  const videos = [
    video('Corbeval'),
    video('Lunaire'),
    video('Odessane', { status: 'FINISHED' }),
    video('Zéphyrin', { status: 'FINISHED', isDigitalCopy: true, backupStatus: 'DONE' }),
    video('Marée basse', { usage: Rent }),
    Object.assign(
      video('E1', { season: 'S1', status: 'FINISHED', isDigitalCopy: true, backupStatus: 'DONE' }),
      { requestedQuality: 'maximum' },
    ),
    video('E2', { season: 'S1' }),
    video('E3', { season: 'S1', usage: Rent }),
  ]
  return new ContentStore(videos, [season])
}

function start(titles = library()) {
  const backupVideos = vi.fn()
  const store = createLibraryStore(titles, {
    ...queueActions,
    // Comes after the spread, so it replaces the real action of that name.
    backupVideos: (_, videos) => backupVideos(videos),
  })
  const screen = { render: () => null }
  // The catch-all path accepts any address, such as `/player/A`, and its screen draws nothing, so
  // the dialogs found on the page do not come from a route.
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/:screen*', component: screen }],
  })
  show(
    () => null,
    (app) => app.use(store).use(router),
  )
  followFilms(router)
  service.init(store)
  // The service is one instance for all tests: without the release its subscriptions would pile
  // up, and a wizard left open would reach the next test.
  onTestFinished(() => service.release())
  return { store, router, backupVideos }
}

const disk = (free: number) => ({ free, size: 1e12, diskPath: '/' })
const button = (name: string) => page.getByRole('button', { name })
const tile = (name: string) => page.getByRole('checkbox', { name })
const heading = page.getByRole('dialog')

test('what the user chooses survives the way back and a refresh, and is saved in the quality of his choice', async () => {
  vi.spyOn(DiskService.getInstance(), 'usage').mockResolvedValue(disk(1e12))
  const steps: string[] = []
  const follow = (step: string) => void steps.push(step)
  bus.$on(Events.BACKUP_DIGITAL_COPY_STEP, follow)
  onTestFinished(() => bus.$off(Events.BACKUP_DIGITAL_COPY_STEP, follow))
  const { store, backupVideos } = start()

  service.displayBackup()
  // The two tabs below count from the dialog itself, so the focus must be there first.
  await expect.element(heading).toHaveFocus()
  await userEvent.keyboard('{Tab}{Tab}{Enter}')
  await button('Choisir vos contenus').click()
  await expect.element(button('Continuer')).toBeDisabled()
  // Its backup is done, so it is shown but cannot be chosen again.
  await expect.element(tile('Zéphyrin')).toBeDisabled()
  // A rented film is not offered, whereas the rented episode E3 is saved with its season below.
  await expect.element(tile('Marée basse')).not.toBeInTheDocument()
  for (const film of ['Corbeval', 'Lunaire', 'Odessane']) await tile(film).click()
  await page.getByRole('tab', { name: 'Séries' }).click()
  const season = tile('Saison 1')
  // Mixed before any click, since E1 is saved already and the other two episodes are not.
  await expect.element(season).toHaveAttribute('aria-checked', 'mixed')
  await season.click()
  await expect.element(season).toBeChecked()
  // Three films and the two missing episodes, E2 and E3, make five; E1 does not count.
  await expect.element(page.getByText('5 fichiers sélectionnés')).toBeVisible()

  // Replaces each video by a new object with the same id: a choice that was held by object would
  // be lost here.
  store.commit('Contents/setAllContents', library())
  await button('Continuer').click()
  await button('Retour').click()
  await expect.element(tile('Corbeval')).toBeChecked()
  await button('Continuer').click()
  const all = page.getByRole('checkbox', { name: 'Choisir la qualité minimale' })
  await all.click()
  await expect.element(all).toBeChecked()
  await page.getByRole('radiogroup', { name: 'Corbeval' }).getByRole('radio', { name: 'Maximale' }).click()
  // `indeterminate` is a property of the element with no attribute behind it, so it is read from
  // the element. One film at another quality is enough to set it.
  expect((all.element() as HTMLInputElement).indeterminate).toBe(true)
  const ofExisting = page.getByRole('radiogroup', { name: 'Odessane' }).getByRole('radio')
  // The minimum for all has left this film alone: its second choice stays checked, and it is saved
  // as medium.
  await expect.element(ofExisting.nth(1)).toBeChecked()
  await expect.element(ofExisting.first()).toBeDisabled()
  store.commit('Contents/setAllContents', library())
  await page.getByRole('tab', { name: 'Séries' }).click()
  // The season shows the middle quality although its episode E1 was requested at the maximum; E2
  // and E3 are then saved as medium.
  const ofMissing = page.getByRole('radiogroup', { name: 'Saison 1' }).getByRole('radio', { checked: true })
  await expect.element(ofMissing).toHaveAccessibleName('Intermédiaire')
  await button('Lancer le téléchargement').click()

  await expect.element(heading).not.toBeInTheDocument()
  const saved = backupVideos.mock.calls[0]![0] as Video[]
  // Odessane is on this machine already and keeps its quality.
  expect(saved.map(({ id, downloadQuality }) => `${id} ${downloadQuality}`)).toEqual([
    'Corbeval maximum',
    'Lunaire minimum',
    'Odessane medium',
    'E2 medium',
    'E3 medium',
  ])
  expect(store.getters['Contents/getChoosingQualityVideos']).toEqual([])
  // The welcome page is not announced. Going back and forward again gives the second 'selection'
  // and 'quality'.
  expect(steps).toEqual(['directory', 'selection', 'quality', 'selection', 'quality'])
})

test('a disk that is too small holds the start back, and another one can be chosen', async () => {
  const usage = vi.spyOn(DiskService.getInstance(), 'usage').mockResolvedValue(disk(1e6))
  const { backupVideos } = start()
  service.displayDigitalCopyBackupModal('selection')
  await page.getByRole('checkbox', { name: 'Tout sélectionner' }).click()
  await button('Continuer').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent("Vous n'avez pas assez d'espace disponible")
  // The click goes through while the disk is too small; what counts is that no video is handed
  // over.
  await button('Lancer le téléchargement').click()
  expect(backupVideos).not.toHaveBeenCalled()

  await button('Choisir un autre espace de stockage').click()
  // Set before the way forward, so that the quality step finds the larger disk.
  usage.mockResolvedValue(disk(1e12))
  await button('Choisir vos contenus').click()
  // Nothing is selected again: the choice has survived the return to the choice of a folder.
  await button('Continuer').click()
  await button('Lancer le téléchargement').click()
  expect(backupVideos).toHaveBeenCalledOnce()
})

test('the last step opens once, after the film that plays, and claims success only if all was saved', async () => {
  const whole = { status: 'FINISHED', isDigitalCopy: true, backupStatus: 'DONE' } as const
  const { store, router } = start(new ContentStore([video('A', whole), video('B', whole), video('C')]))
  const says = (text: string) => expect.element(page.getByRole('dialog')).toHaveTextContent(text)
  const claim = page.getByText('Les fichiers sélectionnés ont été téléchargés')

  await router.push('/player/A')
  // Stands in for `startDownload`, which records the request before a backup begins; the page
  // compares it with the library.
  rememberBackup('H1', [video('A'), video('B')], [])
  bus.$emit(Events.BACKUP_ENDED)
  // The second event cancels the wait of the first and starts its own, so one page opens after the
  // film.
  bus.$emit(Events.BACKUP_ENDED)
  expect(document.querySelector('[role=dialog]')).toBeNull()
  await router.push('/')
  await says('2 VOD téléchargées')
  await expect.element(claim).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(heading).not.toBeInTheDocument()

  // The platform refused C, so the library has no copy of it.
  rememberBackup('H1', [video('C')], [video('A')])
  bus.$emit(Events.BACKUP_ENDED)
  // A and B still count as two, but the success text is gone because C was asked for and has no
  // copy.
  await says('2 VOD téléchargées')
  await expect.element(claim).not.toBeInTheDocument()
  // The page is already open and follows the store: the library now holds A alone, with a failed
  // backup, so the count falls to zero.
  store.commit('Contents/setAllContents', new ContentStore([video('A', { ...whole, backupStatus: 'ERROR' })]))
  await says('0 VOD téléchargée')
  await expect.element(claim).not.toBeInTheDocument()
})

test('a wizard that gives way to another one leaves no video marked for a choice of quality', async () => {
  const { store } = start()
  service.displayDigitalCopyBackupModal('selection')
  await tile('Corbeval').click()
  await button('Continuer').click()
  expect(store.getters['Contents/getChoosingQualityVideos']).toHaveLength(1)
  service.displayBackup()
  // Read with no wait: opening a wizard destroys the earlier one in the same call, and its marks
  // must go with it.
  expect(store.getters['Contents/getChoosingQualityVideos']).toEqual([])
  await expect.element(button('Commencer la sauvegarde')).toBeVisible()
})

test('offline mode closes the selection, but not the last step, which tells what was saved', async () => {
  start()
  // `isLeft` tells whether the dialog should still be there. It is looked up right after the
  // event, because the service closes the wizard within the handler.
  const goesOffline = async (isLeft: boolean) => {
    await expect.element(heading).toBeVisible()
    bus.$emit(Events.OFFLINE_MODE)
    expect(heading.query() !== null).toBe(isLeft)
  }
  service.displayDigitalCopyBackupModal('selection')
  await goesOffline(false)
  service.displayDigitalCopyBackupModal('end')
  await goesOffline(true)
  // Leads from the last step back into the wizard. The service must follow that move: judged by
  // the step it was opened with, 'end', the wizard would wrongly stay open offline.
  await button('Télécharger d’autres fichiers').click()
  await goesOffline(false)
})
