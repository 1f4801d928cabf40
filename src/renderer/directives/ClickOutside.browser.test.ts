/*
 * Mounts two guarded elements in a real browser, one present from the start and one that a click
 * inserts, then counts the calls of their handlers.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, ref, withDirectives } from 'vue'
import { show } from '@/renderer/testing/show'
import { ClickOutside } from './ClickOutside'

test('a list hears every click beside it, except the one that opened it and those that were stopped', async () => {
  const open = ref(false)
  const [outsideList, outsideOther] = [vi.fn(), vi.fn()]
  show(() => [
    h('button', { onClick: () => (open.value = true) }, 'Ouvrir'),
    h('button', { onClick: (event: Event) => event.stopPropagation() }, 'Muet'),
    withDirectives(h('p', 'Autre'), [[ClickOutside, outsideOther]]),
    open.value && withDirectives(h('ul', h('li', 'Dedans')), [[ClickOutside, outsideList]]),
  ])
  await userEvent.click(page.getByText('Ouvrir'))
  await userEvent.click(page.getByText('Dedans'))
  await userEvent.click(page.getByText('Muet'))
  expect(outsideList).not.toHaveBeenCalled()
  // "Ouvrir" and "Dedans" both lie outside this paragraph, which makes two. "Muet" stopped its
  // click before the body.
  expect(outsideOther).toHaveBeenCalledTimes(2)

  await userEvent.click(page.getByText('Autre'))
  expect(outsideList).toHaveBeenCalledOnce()
  open.value = false
  // The list is mounted anew by this click, which must not count against it: the total stays at
  // one.
  await userEvent.click(page.getByText('Ouvrir'))
  expect(outsideList).toHaveBeenCalledOnce()
})
