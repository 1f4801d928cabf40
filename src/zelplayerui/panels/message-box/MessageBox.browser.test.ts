/*
 * Raises messages through the player's public methods and checks their buttons, their text, the
 * place where they show and the way of the focus. `raise` shows a player with one message and
 * returns functions that search the page at each call, since a message appears late and may be
 * replaced by another. Answers are given by keyboard once the focus is on a button.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import type { MessageBoxOptions } from '../..'
import { showPlayer, soon } from '../../testing/player'

function raise(options: MessageBoxOptions, width?: number) {
  const shown = showPlayer(width)
  shown.player.error(options)
  const box = () => shown.root.querySelector('[role=alertdialog]')
  // A button without text, such as the cross, is listed by its `aria-label`.
  const controls = () =>
    Array.from(box()!.querySelectorAll('button'), (button) => button.textContent.trim() || button.ariaLabel)
  return { ...shown, box, controls }
}

const button = { label: 'Oui' }
// A message can always be answered: `defaultButton: false` takes away the OK only if there is a
// cross. A button of the host's takes the place of the OK, even if it is `button2` alone.
test.each<[options: Partial<MessageBoxOptions>, controls: string[]]>([
  [{}, ['OK']],
  [{ closeBtn: true }, ['Fermer', 'OK']],
  [{ closeBtn: true, defaultButton: false }, ['Fermer']],
  [{ defaultButton: false }, ['OK']],
  [{ button2: button }, ['Oui']],
  [{ button1: button, button2: { label: 'Non' }, closeBtn: true }, ['Fermer', 'Oui', 'Non']],
])('a message with %j is answered with %j', async (options, expected) => {
  const { controls, box } = raise({ content: 'Attention !', ...options })
  await soon(() => expect(box()).not.toBeNull())
  expect(controls()).toEqual(expected)
})

test('an answer may raise the next message; after the last one the keys are the film’s again', async () => {
  // `player` is declared only on the next line, which is fine because the callback runs after
  // `raise` has returned.
  const onYes = vi.fn(() => player.info({ title: 'Merci', content: 'C’est noté.' }))
  const { player, root, box } = raise({ content: 'D’accord ?', button1: { ...button, cb: onYes } })
  await soon(() => expect(document.activeElement?.textContent.trim()).toBe('Oui'))
  // Held for a moment, it does not answer the next message, too.
  await userEvent.keyboard('{Enter>5/}')
  await soon(() => expect(box()?.textContent).toContain('Merci'))
  expect(onYes).toHaveBeenCalledOnce()

  await userEvent.keyboard('{Enter}')
  await soon(() => expect(document.activeElement).toBe(root))
  expect(box()).toBeNull()
})

test('a host with a larger element shows its messages over all of that', async () => {
  const { player, root, box } = raise({ content: 'Attention !' })
  await soon(() => expect(box()).not.toBeNull())
  const page = document.body.appendChild(document.createElement('main'))
  // Removes the element even if a check fails, so that it does not cover the player in later
  // tests.
  onTestFinished(() => page.remove())
  page.style.cssText = 'position: fixed; inset: 0'
  player.setWindowRootElement(page)
  // The message moves: it leaves the player's root, where `box` searches, and must be looked up in
  // the new element.
  await soon(() => expect(box()).toBeNull())
  const message = page.querySelector('[role=alertdialog]')!
  expect(message.clientHeight).toBe(page.clientHeight)
  await soon(() => expect(document.activeElement?.textContent.trim()).toBe('OK'))
  await userEvent.keyboard('{Enter}')
  // After the answer nothing is left in the host's element, and the focus is back on the player.
  await soon(() => expect([page.childElementCount, document.activeElement]).toEqual([0, root]))
})

test('a small player shows the short text', async () => {
  const { root, box } = raise({ content: 'Un long texte', shortContent: 'Court' }, 600)
  await soon(() => expect(box()?.textContent).toContain('Court'))
  // The message is not raised again: the one on show changes its text with the width.
  root.parentElement!.style.width = '800px'
  await soon(() => expect(box()?.textContent).toContain('Un long texte'))
})
