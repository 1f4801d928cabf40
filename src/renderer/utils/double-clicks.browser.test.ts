/*
 * Double-clicks real buttons to check that a second press is swallowed where the first has swapped
 * the control, and counts where it has not.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import { show } from '@/renderer/testing/show'
import { keepDoubleClicksTogether } from './double-clicks'

test('the second press of a double click does nothing to what the first has brought to its place', async () => {
  keepDoubleClicksTogether()
  const isOpen = ref(true)
  const [onBeneath, onSame] = [vi.fn(), vi.fn()]
  // The keys differ so that Vue inserts a new element; a reused one would still be the pressed
  // control.
  show(() => [
    isOpen.value
      ? h('button', { key: 1, onClick: () => (isOpen.value = false) }, 'Fermer')
      : h('button', { key: 2, onClick: onBeneath, onDblclick: onBeneath }, 'Dessous'),
    h('button', { onClick: onSame }, 'Encore'),
  ])
  await userEvent.dblClick(page.getByText('Fermer'))
  expect(onBeneath).not.toHaveBeenCalled()

  await userEvent.dblClick(page.getByText('Encore'))
  expect(onSame).toHaveBeenCalledTimes(2)
  // A single click is a first press, so it gets through.
  await userEvent.click(page.getByText('Dessous'))
  expect(onBeneath).toHaveBeenCalledOnce()
})
