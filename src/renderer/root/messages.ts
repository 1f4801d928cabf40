import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'

/** By their text. */
const open = new Map<string, Promise<void>>()

/** Shows an error, given as markup. An outage fails many requests at once, and is told once. */
export function alertOnce(content: string, errorType?: string | number): Promise<void> {
  const closed =
    open.get(content) ??
    MessageOverlayService.getInstance()
      .alert({ content, html: true, errorType })
      .finally(() => open.delete(content))
  open.set(content, closed)
  return closed
}
