import ModalPopin from '@/renderer/components/elements/ModalPopin.vue'
import { showOnDemand } from './on-demand'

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
}

/** One function for each open question, which withdraws it. */
const waiting = new Set<() => void>()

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
  popin(options: PopinOptions): () => void {
    const dialog = showOnDemand(ModalPopin, { ...options, cb: withdraw })
    waiting.add(withdraw)
    return withdraw

    function withdraw() {
      if (waiting.delete(withdraw)) dialog.destroy()
    }
  }

  withdrawAll(): void {
    for (const withdraw of waiting) withdraw()
  }
}
