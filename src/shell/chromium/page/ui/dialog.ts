import { make } from './dom'
import type { Stage } from './stage'

export interface DialogParts {
  /** What has the focus at first. */
  focus: HTMLElement
  /** Gets each key before the dialog does, which keeps Tab inside and cancels on Escape. */
  onKeyDown?(event: KeyboardEvent): void
}

/**
 * Shows a dialog over the page, which cannot be used meanwhile. `build` fills it and gets the function that ends
 * it with a result; Escape and the end of the page's shell parts give `cancelled`.
 */
export async function showDialog<Result>(
  stage: Stage,
  attributes: { class: string; role: 'dialog' | 'alertdialog'; 'aria-describedby'?: string },
  cancelled: Result,
  build: (dialog: HTMLDialogElement, end: (result: Result) => void) => DialogParts,
): Promise<Result> {
  await stage.ready
  if (stage.ended.aborted) return cancelled
  return new Promise((resolve) => {
    const dialog = make('dialog', { ...attributes, 'aria-labelledby': 'title' })
    let result = cancelled
    const end = (chosen: Result) => {
      result = chosen
      dialog.close()
    }
    const parts = build(dialog, end)
    const release = stage.keyboard.take({
      onKeyDown(event) {
        parts.onKeyDown?.(event)
        if (event.key === 'Tab' && !event.defaultPrevented) {
          event.preventDefault()
          focusNext(dialog, stage.root.activeElement, event.shiftKey ? -1 : 1)
        }
      },
    })
    const giveUp = () => dialog.close()
    stage.ended.addEventListener('abort', giveUp)
    dialog.addEventListener('close', () => {
      stage.ended.removeEventListener('abort', giveUp)
      release()
      dialog.remove()
      resolve(result)
    })
    stage.root.append(dialog)
    dialog.showModal()
    parts.focus.focus()
  })
}

/** Lets dialogs wait for each other. */
export function oneAtATime(): <Result>(show: () => Promise<Result>) => Promise<Result> {
  let last: Promise<unknown> = Promise.resolve()
  return (show) => {
    const shown = last.then(show)
    last = shown.catch(() => undefined)
    return shown
  }
}

function focusNext(dialog: HTMLElement, current: Element | null, step: 1 | -1): void {
  const all = [...dialog.querySelectorAll<HTMLElement>('button, input, [tabindex="0"]')]
  const usable = all.filter((element) => !element.matches(':disabled') && element.checkVisibility())
  const at = usable.findIndex((element) => element === current)
  usable.at(at < 0 && step < 0 ? -1 : (at + step) % usable.length)?.focus()
}
