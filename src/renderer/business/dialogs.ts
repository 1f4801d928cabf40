/**
 * Lets the services of this folder show dialogs without importing the window's components. The window passes its own
 * dialogs to `useDialogs` once; until then `tell` and `ask` do nothing.
 */
export interface Question {
  title?: string
  /** Markup of the string table. */
  content: string
  button: { label: string; onPress?: (isChecked: boolean) => void }
  checkbox?: string
}

export interface Dialogs {
  /** Shows an error, given as markup of the string table. */
  tell(content: string): void
  ask(question: Question): void
}

let dialogs: Dialogs = { tell: () => undefined, ask: () => undefined }

export function useDialogs(those: Dialogs): void {
  dialogs = those
}

export const tell: Dialogs['tell'] = (content) => dialogs.tell(content)
export const ask: Dialogs['ask'] = (question) => dialogs.ask(question)
