import { showOnDemand } from './on-demand'
import { Withdrawable } from './Withdrawable'

export interface ModalPopinButton {
  label: string
  /** Called while the dialog is still there, with the state of its checkbox. */
  cb?: (checked: boolean) => unknown
}

export interface ModalPopinCheckBox {
  label: string
}

export interface PopinOptions {
  title?: string
  content?: string
  /** `content` is markup of the string table. Values from outside must have gone through `escapeMarkup`. */
  html?: boolean
  button1?: ModalPopinButton
  button2?: ModalPopinButton
  checkbox?: ModalPopinCheckBox
  /** Called when the user closes the dialog without a choice. */
  closeBtnCb?: () => unknown
  /** As for `MessageOptions`. */
  overFilm?: boolean
}

const questions = new Withdrawable()

/** Asks the user something. The answer comes through the callbacks only. */
export class ModalPopinService {
  private static readonly instance: ModalPopinService = new ModalPopinService()

  static getInstance(): ModalPopinService {
    return ModalPopinService.instance
  }

  constructor() {
    if (ModalPopinService.instance) {
      throw new Error('The ModalPopinService is a singleton class and cannot be created!')
    }
  }

  /** Returns the function that withdraws the question. */
  popin({ overFilm, ...options }: PopinOptions): () => void {
    const cb = () => withdraw()
    const withdraw = questions.show(() => showOnDemand('ModalPopin', { ...options, cb }), overFilm)
    return withdraw
  }

  withdrawAll(): void {
    questions.withdrawAll()
  }
}
