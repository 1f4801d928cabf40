import { once } from 'node:events'
import type { Worker } from 'node:worker_threads'
import type { Answers, ManifestAnswers } from './answers'
import type { Answer, Question } from './startReader'

/** Milliseconds, far more than the longest film's manifest takes. */
const TIME_LIMIT = 30_000
/** Milliseconds without a question after which the thread ends, and gives its memory back. */
const IDLE_TIME = 30_000

/** Has a thread read manifests, one after another. A manifest that is too much for the thread fails alone. */
export class ManifestReader implements ManifestAnswers {
  readonly info = this.question('info')
  readonly links = this.question('links')
  readonly localManifest = this.question('localManifest')
  private thread: Worker | undefined
  private last: Promise<unknown> = Promise.resolve()
  private idle: NodeJS.Timeout | undefined

  constructor(private readonly startThread: () => Worker) {}

  private question<Name extends keyof Answers>(name: Name) {
    return (...args: Parameters<Answers[Name]>) => {
      const answer = this.last.then(() => this.ask({ name, args }))
      this.last = answer.catch(() => undefined)
      return answer as Promise<ReturnType<Answers[Name]>>
    }
  }

  private async ask(question: Question): Promise<unknown> {
    clearTimeout(this.idle)
    const thread = (this.thread ??= this.startThread())
    thread.ref()
    thread.postMessage(question)
    const answer = await this.hear(thread)
    thread.unref()
    this.idle = setTimeout(() => this.end(), IDLE_TIME).unref()
    if ('error' in answer) throw new Error(answer.error)
    return answer.result
  }

  private async hear(thread: Worker): Promise<Answer> {
    try {
      const [answer] = await once(thread, 'message', { signal: AbortSignal.timeout(TIME_LIMIT) })
      return answer as Answer
    } catch (cause) {
      // The next question gets a new thread.
      this.end()
      const { name, message } = cause as Error
      const reason = name === 'AbortError' ? 'it takes too long' : message
      throw new Error(`The manifest could not be read: ${reason}`, { cause })
    }
  }

  private end(): void {
    void this.thread?.terminate()
    this.thread = undefined
  }
}
