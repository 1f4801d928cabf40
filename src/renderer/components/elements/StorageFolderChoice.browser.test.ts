/*
 * Follows a choice of folder from the button to the text field, with the disk service replaced by
 * spies and a real Parameters module in the store. A folder reaches the field only if it can be
 * written to; otherwise a message appears and the former one stays.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { createStore } from 'vuex'
import { createParameters } from '@/renderer/store/parameters/Parameters'
import { show } from '@/renderer/testing/show'
import { DiskService } from '@/renderer/utils/DiskService'
import StorageFolderChoice from './StorageFolderChoice.vue'

test('the user chooses a folder for his films, but none that he may not write to', async () => {
  const disks = DiskService.getInstance()
  const chooser = vi.spyOn(disks, 'openFolderSelectionDialog')
  // Everything counts as writable except paths that begin with this prefix.
  vi.spyOn(disks, 'canWrite').mockImplementation((path) => !path.startsWith('/media/cdrom'))
  const store = createStore({ modules: { Parameters: createParameters() } })
  store.commit('Parameters/setDownloadFolder', '/home/marie/Vidéos/wnx')
  show(
    () => h(StorageFolderChoice),
    (app) => app.use(store),
  )
  const field = page.getByRole('textbox', { name: "Dossier d'enregistrement par défaut" })
  await expect.element(field).toHaveValue('/home/marie/Vidéos/wnx')

  const choose = async (folder?: string) => {
    // Queued before the click, as the click opens the dialog. Undefined stands for a dialog closed
    // without a choice.
    chooser.mockResolvedValueOnce(folder)
    await userEvent.click(page.getByRole('button', { name: 'Parcourir' }))
  }
  await choose('/media/disque/Films')
  // The dialog is asked to start from the folder in use.
  expect(chooser).toHaveBeenCalledWith('/home/marie/Vidéos/wnx')
  await expect.element(field).toHaveValue('/media/disque/Films')

  // Giving up is not an error: no message is expected.
  await choose(undefined)
  expect(page.getByRole('alertdialog').query()).toBeNull()
  await choose('/media/cdrom')
  await expect.element(page.getByRole('alertdialog', { name: /pas les droits d'écriture/ })).toBeVisible()
  await expect.element(field).toHaveValue('/media/disque/Films')
})
