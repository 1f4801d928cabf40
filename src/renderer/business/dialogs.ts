/**
 * How the services of this folder reach the user: the elements that he sees lie above them. `useDialogs` says how, once
 * for the window; without it nobody hears of anything.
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
