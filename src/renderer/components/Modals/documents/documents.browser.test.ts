/*
 * Mounts the two document dialogs in a real browser and checks what reaches the page, the printer
 * and, after a failed read, the empty dialog. The first two tests hand their document over inside
 * the URL itself; the last asks for an address that has none.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { expectLines } from '@/testing/expected-lines'
import { show } from '@/renderer/testing/show'
import Cgv from './Cgv.vue'
import ReleaseNotesModal from './ReleaseNotesModal.vue'

/**
 * Without the encoding, a "#" would end the data URL there, and the release notes begin with one.
 */
const shipped = (type: string, text: string) => `data:${type},${encodeURIComponent(text)}`

test('release notes are shown as they are marked up, without what could act', async () => {
  const notes = '# Version 4.4.0\n\n## Evolutions\n- Plus *sûr* <img src=x onerror=alert(1)>'
  const root = show(() => h(ReleaseNotesModal, { url: shipped('text/markdown', notes) }))
  await expect.element(page.getByRole('heading', { name: 'Version 4.4.0', level: 1 })).toBeVisible()
  expect(root.querySelector('.document ul')!.innerHTML.trim()).toBe(
    '<li>Plus <em>sûr</em> <img src="x"></li>',
  )
})

test('the terms are printed alone and without the looks of the window', async () => {
  const terms = '<h1>Conditions</h1><p onclick="alert(1)">Article</p>'
  show(() => h(Cgv, { url: shipped('text/html', terms) }))
  await expect.element(page.getByRole('heading', { name: 'Conditions' })).toBeVisible()

  const printed = vi.fn()
  const replacePrinter = ({ target }: Event) => {
    const sheet = (target as HTMLIFrameElement).contentWindow!
    sheet.print = () => {
      printed(sheet.document.body.innerText, sheet.getComputedStyle(sheet.document.body).color)
      sheet.dispatchEvent(new Event('afterprint'))
    }
  }
  // `load` does not bubble, so only a capturing listener sees it here. It also runs before the
  // frame's own listener, in time to replace `print`.
  document.addEventListener('load', replacePrinter, { capture: true, once: true })
  await page.getByRole('button', { name: 'Imprimer' }).click()
  await expect.poll(() => printed).toHaveBeenCalledWith('Conditions\n\nArticle', 'rgb(0, 0, 0)')
  expect(document.querySelector('#app ~ iframe'), 'nothing is left').toBeNull()
})

test('a document that is not there leaves the dialog empty', async () => {
  expectLines('could not be read: Error: Request failed with status 404')
  const root = show(() => h(Cgv, { url: '/cgv/none.html' }))
  await expect.element(page.getByRole('button', { name: 'Imprimer' })).toBeVisible()
  // The text is empty before the answer too, so the check below means something only once the
  // request has ended.
  await expect
    .poll(() => performance.getEntriesByName(new URL('/cgv/none.html', location.href).href))
    .toHaveLength(1)
  expect(root.querySelector('.document')!.textContent).toBe('')
})
