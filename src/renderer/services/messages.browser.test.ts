import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, nextTick } from 'vue'
import { Events } from '@/renderer/events'
import { show } from '@/renderer/testing/show'
import { bus } from '@/renderer/utils/bus'
import { MessageOverlayService, type MessageOptions } from './MessageOverlayService'
import { ModalPopinService } from './ModalPopinService'

const messages = MessageOverlayService.getInstance()
const { popin } = ModalPopinService.getInstance()
const overlays = () => document.querySelectorAll('.message-overlay')

test('a message is over once the user has closed it, and the focus is back where it was', async () => {
  show(() => h('button', 'Télécharger'))
  const before = page.getByText('Télécharger').element() as HTMLElement
  before.focus()

  const done = vi.fn()
  const closed = messages.alert({ content: 'Plus de place' }).then(() => done(overlays().length))
  await expect.element(page.getByRole('alertdialog', { name: 'Plus de place' })).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Fermer' })).toHaveFocus()

  await userEvent.keyboard('{Escape}{Tab}')
  expect(document.activeElement?.textContent?.trim(), 'the focus stays in the message').toBe('Fermer')
  expect(done).not.toHaveBeenCalled()

  await userEvent.keyboard('{Enter}')
  await closed
  expect(done).toHaveBeenCalledWith(0)
  expect(document.activeElement).toBe(before)
})

test('errors and warnings are reported, each with its kind, which screen readers hear too', async () => {
  show(() => h('main'))
  const report = vi.fn()
  bus.$on(Events.EXCEPTION_DISPLAYED, report)
  const cases: [kind: 'alert' | 'warn' | 'success', options: MessageOptions, reported?: unknown[]][] = [
    ['alert', { content: 'A' }, ['Error', 'A']],
    ['alert', { content: 'B', errorType: 700 }, [700, 'B']],
    ['alert', { content: 'C', errorType: 0 }, ['Error', 'C']],
    ['alert', { content: '' }],
    ['warn', { content: 'D', errorType: 700 }, ['Warning', 'D']],
    ['success', { content: 'E' }],
  ]
  for (const [kind, options, reported] of cases) {
    report.mockClear()
    void messages[kind](options)
    expect(report.mock.calls, options.content).toEqual(reported ? [reported] : [])
  }
  bus.$off(Events.EXCEPTION_DISPLAYED, report)
  for (const name of ['Erreur A', 'Avertissement D', 'Succès E'])
    await expect.element(page.getByRole('alertdialog', { name, exact: true })).toBeVisible()
})

test('of two messages the newest is closed first; the other stays and keeps its caller waiting', async () => {
  show(() => h('main'))
  const [first, second] = [vi.fn(), vi.fn()]
  void messages.warn({ content: 'Un' }, first)
  void messages.warn({ content: 'Deux' }, second)
  await expect.element(page.getByRole('button', { name: 'Fermer' }).last()).toHaveFocus()

  await userEvent.keyboard('{Enter}')
  expect(second).toHaveBeenCalledExactlyOnceWith()
  expect(first).not.toHaveBeenCalled()
  expect([...overlays()].map((overlay) => overlay.querySelector('p')?.textContent)).toEqual(['Un'])

  await userEvent.keyboard('{Enter}')
  expect(first, 'the first has the focus again').toHaveBeenCalledOnce()
})

test('a text shows its tags; markup shows its form, and nothing in it runs', async () => {
  show(() => h('main'))
  const content = '<b>Le Cercle</b><img src=x onerror="document.title = \'hacked\'"><script>1</' + 'script>'
  void messages.warn({ content })
  void messages.warn({ content, html: true })
  await nextTick()

  const [text, markup] = overlays()
  expect(text?.querySelector('p')?.textContent).toBe(content)
  expect(markup?.querySelector('b')?.textContent).toBe('Le Cercle')
  expect(markup?.querySelector('script, [onerror]')).toBeNull()
})

test('the answer to a popin reaches its own callback, with the state of the box', async () => {
  show(() => h('main'))
  const calls: unknown[] = []
  const there = () => document.querySelectorAll('[role=dialog]').length
  const options = {
    title: 'Supprimer',
    content: 'Voulez-vous continuer ?',
    button1: { label: 'Oui', cb: (checked: boolean) => calls.push(['oui', checked, there()]) },
    button2: { label: 'Non', cb: (checked: boolean) => calls.push(['non', checked, there()]) },
    checkbox: { label: 'Ne plus demander' },
    closeBtnCb: (...given: unknown[]) => calls.push(['croix', ...given]),
  }

  popin(options)
  await expect.element(page.getByRole('dialog', { name: 'Supprimer' })).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await userEvent.click(page.getByText('Ne plus demander'))
  await userEvent.click(page.getByRole('button', { name: 'Non' }))

  popin(options)
  await expect.element(page.getByRole('button', { name: 'Fermer' })).toHaveFocus()
  await userEvent.keyboard('{Tab}{Tab}{Enter}')

  popin(options)
  await expect.element(page.getByRole('button', { name: 'Fermer' })).toHaveFocus()
  await userEvent.keyboard('{Enter}')

  expect(calls).toEqual([['non', true, 1], ['oui', false, 1], ['croix']])
  expect(there()).toBe(0)
})

test('in the smallest window a long question scrolls, and its buttons are in sight', async () => {
  await page.viewport(680, 320)
  show(() => h('main'))
  popin({ title: 'Supprimer', content: 'Voulez-vous continuer ? '.repeat(50), button1: { label: 'Oui' } })
  await expect.element(page.getByRole('button', { name: 'Oui' })).toBeInViewport({ ratio: 1 })
})

test('a popin ends even when its callback fails, and a second one lies on the first', async () => {
  const failed = vi.fn()
  show(
    () => h('main'),
    (app) => (app.config.errorHandler = failed),
  )
  popin({ title: 'Un' })
  popin({
    title: 'Deux',
    button1: {
      label: 'OK',
      cb() {
        throw new Error('refused')
      },
    },
  })
  await expect.element(page.getByRole('dialog').first()).toHaveAccessibleName('Un')
  await expect.element(page.getByRole('dialog').last()).toHaveAccessibleName('Deux')
  const button = page.getByRole('button', { name: 'OK' })
  await userEvent.click(button)
  expect(failed).toHaveBeenCalledOnce()
  await expect.element(page.getByRole('dialog')).toHaveAccessibleName('Un')
  expect((document.activeElement as HTMLElement).ariaLabel).toBe('Fermer')
})
