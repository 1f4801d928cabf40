/*
 * Drives the drop-down menu, and the popper box, with real keys and clicks. A small helper wraps a
 * menu in a clickable parent, as a card would, and returns spies for both, so the tests can tell
 * what chose an entry and what leaked through to the parent. Focus is followed throughout: into
 * the list on opening, back to the button after a choice. The last test checks positions in
 * pixels.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import { ModalPopinService } from '@/renderer/services/ModalPopinService'
import { show } from '@/renderer/testing/show'
import DropDownMenu from './DropDownMenu.vue'
import JexPopper from './JexPopper.vue'

function card(name: string, onCard = vi.fn()) {
  // Returns how many menus exist at the moment of the call, which shows whether the action runs
  // before or after the list closes.
  const callback = vi.fn(() => document.querySelectorAll('[role=menu]').length)
  const menu = ['Reprendre', 'Supprimer'].map((label) => ({ id: label, label: `${label} ${name}`, callback }))
  const render = () =>
    h('div', { onClick: onCard, style: 'margin: 120px 40px' }, [
      h(DropDownMenu, { menu, ariaLabel: `Actions ${name}` }, { title: () => '...' }),
    ])
  return { render, callback, onCard, button: page.getByRole('button', { name: `Actions ${name}` }) }
}

test('the keyboard opens the menu, walks through it and chooses', async () => {
  const film = card('film')
  show(film.render)
  await userEvent.tab()
  // Space is expected to leave the list closed; Enter is the key that opens it.
  await userEvent.keyboard(' ')
  await expect.element(film.button).toHaveAttribute('aria-expanded', 'false')

  // Keeps Enter down for five keydown events before releasing it. The first opens the list; a
  // later one would choose the entry that has just taken the focus if repeats counted.
  await userEvent.keyboard('{Enter>5/}')
  await expect.element(page.getByRole('menuitem').first()).toHaveFocus()
  expect(film.callback, 'a held key does not choose').not.toHaveBeenCalled()
  await userEvent.tab()
  await expect.element(page.getByRole('menuitem').last()).toHaveFocus()

  await userEvent.keyboard('{Enter}')
  // One menu was still there during the call, so the action runs first and the list closes after
  // it.
  expect(film.callback).toHaveReturnedWith(1)
  expect(page.getByRole('menu').query()).toBeNull()
  await expect.element(film.button).toHaveFocus()

  await userEvent.keyboard('{Enter}')
  // The first Tab goes from the first entry to the second, the next one leaves the list, which
  // closes without a choice.
  await userEvent.keyboard('{Tab}{Tab}')
  await expect.poll(() => page.getByRole('menu').query(), { message: 'the focus has left it' }).toBeNull()
  expect(film.callback).toHaveBeenCalledOnce()
})

test('an action may ask a question, which the same key press does not answer', async () => {
  const { popin } = ModalPopinService.getInstance()
  const menu = [{ id: 'REMOVE', label: 'Supprimer', callback: () => popin({ title: 'Vraiment ?' }) }]
  show(() => h(DropDownMenu, { menu, ariaLabel: 'Actions' }, { title: () => '...' }))
  await userEvent.tab()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('menuitem')).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('button', { name: 'Fermer' })).toHaveFocus()
  // This separate press closes the question. The entry that opened it is gone by now, so the focus
  // goes to the button of the menu.
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('button', { name: 'Actions' })).toHaveFocus()
})

test('an action that fails closes the menu all the same', async () => {
  const failed = vi.fn()
  const callback = () => {
    throw new Error('refused')
  }
  show(
    () => h(DropDownMenu, { menu: [{ id: 'REMOVE', label: 'Supprimer', callback }] }, { title: () => '...' }),
    (app) => (app.config.errorHandler = failed),
  )
  // No ariaLabel is given here, so the button is named by its title slot.
  await userEvent.click(page.getByRole('button', { name: '...' }))
  await userEvent.click(page.getByText('Supprimer'))
  expect(failed).toHaveBeenCalledOnce()
  expect(page.getByRole('menu').query()).toBeNull()
})

test('a click chooses without reaching the card; the menu of another card closes the first', async () => {
  const [film, series] = [card('film'), card('série')]
  show(() => [film.render(), series.render()])
  await userEvent.click(film.button)
  // Forgets the click that opened the menu; only the click on the entry is to be judged.
  film.onCard.mockClear()
  await userEvent.click(page.getByText('Reprendre film'))
  expect(film.callback).toHaveBeenCalledOnce()
  expect(film.onCard).not.toHaveBeenCalled()

  await userEvent.click(film.button)
  await expect.element(page.getByRole('menuitem').first()).toHaveFocus()
  // The delay separates press and release by 50 ms. If the press alone already closed the list,
  // the click that ends it must not open it again.
  await userEvent.click(film.button, { delay: 50 })
  expect(page.getByRole('menu').query(), 'closed by its button').toBeNull()

  await userEvent.click(film.button)
  await userEvent.click(series.button)
  // The locator accepts a single match, so this also fails if the first menu is still open.
  await expect.element(page.getByRole('menu')).toHaveAccessibleName('Actions série')
  // A point in the empty margin of the page, outside both cards.
  await userEvent.click(document.body, { position: { x: 2, y: 2 } })
  expect(page.getByRole('menu').query()).toBeNull()
})

test('the tooltip shows only while the list is closed', async () => {
  const film = card('film')
  show(film.render)
  const bubble = () => getComputedStyle(film.button.element(), '::after').content
  await userEvent.hover(film.button)
  // A computed `content` includes its quotation marks.
  expect(bubble()).toBe('"Actions film"')
  await userEvent.click(film.button)
  expect(bubble()).toBe('none')
})

test('the box stands where it was asked to, and on the other side where there is no room', async () => {
  const placement = ref<'bottom-start' | 'bottom' | '' | 'top'>('bottom-start')
  const onClosed = vi.fn()
  show(() =>
    h('div', { style: 'position: absolute; top: 20px; left: 200px; width: 100px' }, [
      h(
        JexPopper,
        { placement: placement.value, close: true, onClosed, style: 'height: 30px' },
        { content: () => h('div', { id: 'content', style: 'width: 60px; height: 80px' }) },
      ),
    ]),
  )
  const place = () => {
    const { left, top } = document.querySelector('#content')!.getBoundingClientRect()
    return [left, top]
  }
  // The anchor starts at 200 from the left and 20 from the top and is 30 high, so its lower edge
  // is at 50.
  await expect.poll(place).toEqual([200, 50])
  // Centred, the box of 60 under an anchor of 100 starts at 200 + (100 - 60) / 2 = 220. For 'top'
  // it would need 80 pixels above the anchor, where there are 20, so it goes below as well. An
  // empty placement acts like 'bottom'.
  for (const centred of ['bottom', '', 'top'] as const) {
    placement.value = centred
    await expect.poll(place, { message: centred }).toEqual([220, 50])
  }

  await userEvent.click(page.getByRole('button', { name: 'Fermer' }))
  expect(onClosed).toHaveBeenCalledExactlyOnceWith()
  // The cross only reports the wish to close; removing the content is left to the owner.
  expect(document.querySelector('#content')).not.toBeNull()
})
