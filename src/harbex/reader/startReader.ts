/** The thread that parses manifests: a long or hostile one would block the main process. */
import { parentPort } from 'node:worker_threads'
import { answers } from './answers'

export interface Question {
  name: keyof typeof answers
  args: unknown[]
}
export type Answer = { result: unknown } | { error: string }

parentPort?.on('message', ({ name, args }: Question) => parentPort?.postMessage(answerTo(name, args)))

function answerTo(name: keyof typeof answers, args: unknown[]): Answer {
  try {
    return { result: (answers[name] as (...args: unknown[]) => unknown)(...args) }
  } catch (failure) {
    return { error: failure instanceof Error ? failure.message : String(failure) }
  }
}
