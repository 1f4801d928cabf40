import type { PageSession } from './PageSession'

/** Milliseconds between two questions. Each wakes several processes, even when nobody uses the application. */
const ASK_MS = 10_000
/** A page that leaves so many of these questions unanswered stands still. */
const PATIENCE = 2

/**
 * Tells when a page stops answering and when it answers again, until the returned function is called. Counts questions
 * and not the clock, which also runs while the machine sleeps.
 */
export function watchResponses(page: PageSession, onChange: (responds: boolean) => void): () => void {
  let unanswered = 0
  const timer = setInterval(() => {
    if (unanswered++ === PATIENCE) onChange(false)
    if (unanswered > 1) return
    const onAnswer = () => {
      if (unanswered > PATIENCE) onChange(true)
      unanswered = 0
    }
    // A new document makes the question fail, which counts as an answer: the new one is asked next time.
    page.devTools.send('Runtime.evaluate', { expression: '0' }).then(onAnswer, onAnswer)
  }, ASK_MS).unref()
  return () => clearInterval(timer)
}
