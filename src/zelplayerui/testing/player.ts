/** A player on a page, with a sample film of the operator, as a host uses it. It is gone when the test ends. */
import { createApp, h, nextTick } from 'vue'
import { expect, inject, onTestFinished } from 'vitest'
import ZelPlayerUI, { type ContentData, type InitOptions } from '..'
import { soon } from '@/lib/media-engine/testing/soon'

export { soon }

export const film = `${inject('mediaHost')}/media/shapes/manifest.mpd`
export type Player = InstanceType<typeof ZelPlayerUI>

export interface ShownPlayer {
  player: Player
  root: HTMLElement
  video: HTMLVideoElement
  /** What the host was told: event name and what came with it. */
  told: unknown[][]
  /** The button, or whatever has this role, with this accessible name. */
  control: (name: string) => HTMLElement
  /** Removes the player as a host does. The end of the test does it, too. */
  remove: () => Promise<void>
}

const present = new Set<() => Promise<void>>()
const removeAll = async () => {
  for (const remove of present) await remove()
}

/** Not initialised yet. `width` chooses the layout. */
export function showPlayer(width = 1280): ShownPlayer {
  const place = document.body.appendChild(document.createElement('div'))
  place.style.cssText = `position: fixed; inset: 0 auto auto 0; width: ${width}px; height: 600px`
  const app = createApp({ render: () => h(ZelPlayerUI, { ref: 'player', style: 'height: 100%' }) })
  const player = app.mount(place).$refs['player'] as Player
  const told: unknown[][] = []
  for (const channel of ['userEvent', 'contentEvent', 'playerEvent', 'playerError'] as const) {
    player.addEventListener(channel, (...values: unknown[]) => told.push(values))
  }
  const remove = async () => {
    present.delete(remove)
    if (player.isInitialized()) player.reset()
    app.unmount()
    place.remove()
    await nextTick()
  }
  present.add(remove)
  onTestFinished(removeAll)
  const root = place.firstElementChild as HTMLElement
  return {
    player,
    root,
    video: root.querySelector('video')!,
    told,
    remove,
    control: (name) => {
      const found = root.querySelector<HTMLElement>(`[aria-label="${name}"]`)
      if (!found) throw new Error(`There is no control "${name}"`)
      return found
    },
  }
}

/**
 * Shows a player with a film that plays. The pointer keeps moving, so that the controls stay visible however long the
 * test takes to reach them; with `isIdle` it does not.
 */
export async function playFilm({
  width,
  content,
  isIdle = false,
  ...options
}: InitOptions & { width?: number; content?: ContentData; isIdle?: boolean } = {}): Promise<ShownPlayer> {
  const shown = showPlayer(width)
  if (!isIdle) {
    const moving = setInterval(() => {
      if (shown.root.isConnected) shown.root.dispatchEvent(new MouseEvent('mousemove'))
      else clearInterval(moving)
    }, 500)
  }
  await shown.player.init({ useStorageForVolume: false, useStorageForCustomSubtitleStyle: false, ...options })
  if (content) shown.player.setContentData(content)
  shown.player.load({ url: film })
  await soon(() => expect(shown.player.getPlayerState()).toBe('PLAYING'))
  // Before that a click would go to where the controls are only about to come.
  if (!isIdle) {
    const isOut = () =>
      shown.root.querySelector('.zelplayerui__toolbar')?.checkVisibility({ opacityProperty: true })
    await soon(() => expect(isOut()).toBe(true))
  }
  return shown
}

/** Presses a key, and lets it go, on what has the focus. `code` is its place on the keyboard. */
export function press(key: string, code?: string): void {
  const target = document.activeElement ?? document.body
  for (const type of ['keydown', 'keyup']) {
    target.dispatchEvent(new KeyboardEvent(type, { key, code, bubbles: true, cancelable: true }))
  }
}
