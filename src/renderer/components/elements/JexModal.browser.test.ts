/*
 * Checks the modal frame: how it asks its owner to close it, where the focus goes, and which
 * dialog on the stack gets a key. The frame only calls onClose; in most tests the owner answers by
 * no longer rendering it, and the focus then returns to what had it before. Popins and messages
 * from the two services are laid over it to test the order of the layers.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, nextTick, ref, withDirectives } from 'vue'
import { AutoFocus } from '@/renderer/directives/AutoFocus'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { ModalPopinService } from '@/renderer/services/ModalPopinService'
import { show } from '@/renderer/testing/show'
import JexModal from './JexModal.vue'

test('the frame asks to be closed, and leaves nothing behind when its owner does so', async () => {
  const open = ref(false)
  const onClose = vi.fn(() => (open.value = false))
  show(() => [
    h('button', { onClick: () => (open.value = true) }, 'Ouvrir'),
    open.value && h(JexModal, { label: 'À propos', onClose }, () => 'Contenu'),
  ])
  const opener = page.getByText('Ouvrir')

  await userEvent.click(opener)
  const box = document.querySelector<HTMLElement>('.jex-modal__box')!
  await expect.element(box).toHaveFocus()
  // One word of content does not make the box smaller than 300 by 300.
  expect([box.clientWidth, box.clientHeight]).toEqual([300, 300])
  await userEvent.click(page.getByRole('button', { name: 'Fermer' }))
  await expect.element(opener).toHaveFocus()

  // Opens the dialog again only because the focus is back on the opener.
  await userEvent.keyboard('{Enter}')
  expect(open.value).toBe(true)
  await userEvent.keyboard('{Escape}')
  expect(open.value).toBe(false)
  // With the dialog gone this press must do nothing: the two calls come from the cross and the
  // first Escape.
  await userEvent.keyboard('{Escape}')
  expect(onClose).toHaveBeenCalledTimes(2)
})

test('without a cross Escape still asks, also under a popin, which stays', async () => {
  const onClose = vi.fn()
  show(() => h(JexModal, { label: 'Consentement', showClose: false, onClose }, () => 'Contenu'))
  expect(page.getByRole('button').query()).toBeNull()

  ModalPopinService.getInstance().popin({ title: 'Question' })
  // Lets the popin be drawn, so that it really lies above the modal when Escape comes.
  await nextTick()
  await userEvent.keyboard('{Escape}')
  expect(onClose).toHaveBeenCalledExactlyOnceWith()
  await expect.element(page.getByRole('dialog', { name: 'Question' })).toBeVisible()
})

test('Escape asks to close only the dialog on top', async () => {
  const open = ref(['Préférences', 'À propos'])
  // Each request removes the last label. If both dialogs answered one Escape, the list would end
  // up empty.
  show(() =>
    open.value.map((label) => h(JexModal, { key: label, label, onClose: () => void open.value.pop() })),
  )
  await userEvent.keyboard('{Escape}')
  expect(open.value).toEqual(['Préférences'])
})

test('the Tab key goes round inside the dialog, with one stop for a group of radio buttons', async () => {
  const radio = (id: string) => h('input', { type: 'radio', name: 'quality', id })
  show(() => [
    h('button', 'Dehors'),
    h(JexModal, { label: 'Qualité' }, () => [h('button', { id: 'first' }, 'OK'), radio('sd'), radio('hd')]),
    h('button', 'Dehors aussi'),
  ])
  await nextTick()
  const visited: string[] = []
  // Forwards: the button, the radio group, then round to the button, since the two radios count as
  // one stop. Backwards from the button the group is entered at its last radio, "hd", and left
  // again for the button.
  for (const keys of ['{Tab}', '{Tab}', '{Tab}', '{Shift>}{Tab}{/Shift}', '{Shift>}{Tab}{/Shift}']) {
    await userEvent.keyboard(keys)
    visited.push(document.activeElement!.id)
  }
  expect(visited).toEqual(['first', 'sd', 'first', 'hd', 'first'])
})

test('a control of the dialog may ask for the focus; it goes back to the opener all the same', async () => {
  const open = ref(false)
  show(() => [
    h('button', { onClick: () => (open.value = true) }, 'Ouvrir'),
    open.value &&
      h(JexModal, { label: 'Recherche', onClose: () => (open.value = false) }, () =>
        withDirectives(h('input'), [[AutoFocus]]),
      ),
  ])
  await userEvent.click(page.getByText('Ouvrir'))
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByText('Ouvrir')).toHaveFocus()
})

test('a dialog that is opened under a message waits for focus and Escape until that is closed', async () => {
  const open = ref(false)
  show(() => [
    h('button', 'Télécharger'),
    open.value && h(JexModal, { label: 'Préférences', onClose: () => (open.value = false) }, () => 'Contenu'),
  ])
  await userEvent.click(page.getByText('Télécharger'))
  // The promise is not awaited, because the message has to stay open for the next steps.
  void MessageOverlayService.getInstance().alert({ content: 'Plus de place' })
  const close = page.getByRole('alertdialog').getByRole('button')
  await expect.element(close).toHaveFocus()

  open.value = true
  // The focus is already where it should be, so a check made at once would pass too early. The
  // pause gives the new dialog time to take it wrongly.
  await new Promise((resolve) => setTimeout(resolve, 20))
  await expect.element(close).toHaveFocus()
  // Neither key may close the dialog underneath; once the message is gone, the focus passes to the
  // dialog.
  await userEvent.keyboard('{Escape}{Enter}')
  await expect.element(page.getByRole('dialog', { name: 'Préférences' })).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  expect(open.value).toBe(false)
})
