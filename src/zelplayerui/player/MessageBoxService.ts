import { MessageType } from '../enumerations'
import type { MessageBoxOptions } from '../types'
import { Observable } from './Observable'

/** One message over the player; the next one takes its place. */
export class MessageBoxService extends Observable {
  current: MessageBoxOptions | undefined = undefined
  /** A larger element of the host's, which shows the message in place of the player. */
  windowRootElement: HTMLElement | undefined = undefined

  get isMessageBoxDisplayed(): boolean {
    return this.current !== undefined
  }

  popin(options: MessageBoxOptions): void {
    this.current = options
  }

  error(options: MessageBoxOptions): void {
    this.popin({ ...options, type: MessageType.Error })
  }

  warn(options: MessageBoxOptions): void {
    this.popin({ ...options, type: MessageType.Warning })
  }

  info(options: MessageBoxOptions): void {
    this.popin({ ...options, type: MessageType.Info })
  }

  dismissMessageBox(): void {
    this.current = undefined
  }
}
