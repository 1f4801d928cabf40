/** The page's fullscreen. Until version 16.4 Safari had it under names of its own. */
type OldDocument = Document & { webkitFullscreenElement?: Element | null; webkitExitFullscreen?: () => void }
type OldElement = Element & { webkitRequestFullscreen?: () => void }

const isOld = () => !('fullscreenElement' in document)

export function fullscreenElement(): Element | null {
  return (isOld() ? (document as OldDocument).webkitFullscreenElement : document.fullscreenElement) ?? null
}

export async function enterFullscreen(element: Element): Promise<void> {
  if (isOld()) (element as OldElement).webkitRequestFullscreen?.()
  else await element.requestFullscreen({ navigationUI: 'hide' })
}

export async function exitFullscreen(): Promise<void> {
  if (isOld()) (document as OldDocument).webkitExitFullscreen?.()
  else await document.exitFullscreen()
}

/** Names of the events for a change and for a refusal. */
export const fullscreenEvents = () =>
  isOld()
    ? ({ change: 'webkitfullscreenchange', error: 'webkitfullscreenerror' } as const)
    : ({ change: 'fullscreenchange', error: 'fullscreenerror' } as const)
