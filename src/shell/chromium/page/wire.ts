import { RECEIVER, SENDER, type Answer, type World } from '../protocol'

/**
 * Removes the global function that sends to the main process, so that page scripts can't call it, and defines the one
 * by which the page receives.
 */
export function openWire<In, Out>(world: World, receive: (message: In) => void): (message: Out) => void {
  const names = window as unknown as Record<string, unknown>
  const send = names[SENDER[world]] as (text: string) => void
  delete names[SENDER[world]]
  Object.defineProperty(window, RECEIVER, { value: receive })
  return (message) => send(JSON.stringify(message))
}

/** The calls that wait for their answer. */
export class OpenCalls {
  private next = 1
  private readonly waiting = new Map<number, (answer: Answer) => void>()

  add(): { id: number; answered: Promise<unknown> } {
    const id = this.next++
    const answered = new Promise((resolve, reject) => {
      this.waiting.set(id, (answer) => {
        try {
          resolve(resultOf(answer))
        } catch (error) {
          reject(error as Error)
        }
      })
    })
    return { id, answered }
  }

  settle(id: number, answer: Answer): void {
    this.waiting.get(id)?.(answer)
    this.waiting.delete(id)
  }
}

export function resultOf(answer: Answer): unknown {
  if (!('error' in answer)) return answer.v
  const { message, code } = answer.error
  throw Object.assign(new Error(message), code === undefined ? {} : { code })
}
