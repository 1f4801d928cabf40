/*
 * Builds a message box from its options and lets `showDialog` run it. Each button ends the dialog
 * with its own place in the list, and the keys that the browser does not handle by itself are
 * dealt with in `onKeyDown`.
 */
import type { MessageBoxOptions } from '@/shell/types'
import { showDialog } from './dialog'
import { make } from './dom'
import { icon } from './icons'
import type { Stage } from './stage'

/** Resolves with the place of the pressed button. Escape presses the last one. */
export function showMessageBox(stage: Stage, options: MessageBoxOptions): Promise<number> {
  const { type, title, message, detail, defaultButton = 0 } = options
  // Without buttons there would be no way to answer, so a single "OK" stands in and gives 0.
  const labels = options.buttons.length > 0 ? options.buttons : ['OK']
  const attributes = { class: `message ${type}`, role: 'alertdialog', 'aria-describedby': 'text' } as const
  return showDialog<number>(stage, attributes, labels.length - 1, (dialog, end) => {
    const buttons = labels.map((label, place) => {
      const button = make(
        'button',
        { type: 'button', class: place === defaultButton ? 'main' : undefined },
        label,
      )
      button.addEventListener('click', () => end(place))
      return button
    })
    // Without a title the message is the heading.
    const text = make('div', { id: 'text', class: 'text', tabindex: -1 })
    // With no title the message is already in the heading, and repeating it here would show it
    // twice.
    if (title) text.append(make('p', {}, message))
    if (detail) text.append(make('p', { class: 'detail' }, detail))
    dialog.append(
      make('header', {}, icon(type), make('h2', { id: 'title' }, title || message)),
      text,
      make('footer', {}, ...buttons),
    )
    const main = buttons[defaultButton] ?? buttons[0]!
    return {
      focus: main,
      onKeyDown(event) {
        // Steps of 20 pixels: an arrow scrolls by 20, PageDown by 160.
        const lines = { ArrowUp: -1, ArrowDown: 1, PageUp: -8, PageDown: 8 }[event.key]
        if (lines) text.scrollBy({ top: lines * 20 })
        if (event.key !== 'Enter' && event.key !== ' ') return
        // A key still held from before must not answer the question.
        if (event.repeat) event.preventDefault()
        else if (event.key === 'Enter' && !buttons.some((button) => button.matches(':focus')))
          end(defaultButton)
      },
    }
  })
}
