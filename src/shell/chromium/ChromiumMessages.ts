import type { Copyable, PageMessages, ShellWindow, Unsubscribe } from '../types'
import { Emitter } from '@/emitter'

type Answerer = (sender: ShellWindow, ...args: unknown[]) => Copyable

/** The main process's end of the channels that the application's pages write to. */
export class ChromiumMessages implements PageMessages {
  private readonly channels = new Emitter<Record<string, [sender: ShellWindow, ...args: unknown[]]>>()
  private readonly answerers = new Map<string, Answerer>()

  on(channel: string, listener: (sender: ShellWindow, ...args: unknown[]) => void): Unsubscribe {
    return this.channels.on(channel, listener)
  }

  handleSync(channel: string, answer: Answerer): Unsubscribe {
    this.answerers.set(channel, answer)
    return () => void (this.answerers.get(channel) === answer && this.answerers.delete(channel))
  }

  receive(sender: ShellWindow, channel: string, args: unknown[]): void {
    this.channels.emit(channel, sender, ...args)
  }

  answer(sender: ShellWindow, channel: string, args: unknown[]): Copyable {
    return this.answerers.get(channel)?.(sender, ...args)
  }
}
