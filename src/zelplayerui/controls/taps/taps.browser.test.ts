/*
 * Checks what clicks and touches on the picture do: seek at the edges, ask for full screen
 * elsewhere, or only bring out the controls. Places are given in pixels, so the page gets a fixed
 * size before the first test. Mouse clicks go through the browser and hit whatever lies on top,
 * while touches are made by hand, which gives the tests control over their targets and times.
 */
import { beforeAll, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { nextTick } from 'vue'
import { UserEvents } from '../..'
import { playFilm, soon } from '../../testing/player'

/** Large enough for the pointer to reach all of the player. */
beforeAll(() => page.viewport(1280, 600))

const seeks = (told: unknown[][]) => told.filter(([name]) => name === UserEvents.SEEK_QUICK).length

test('a double click on an edge seeks, and elsewhere on the picture it means full screen', async () => {
  const { player, root, told } = await playFilm()
  player.enableFullscreenByApplication(true)
  // The picture of an answer goes soon, perhaps before the click has returned.
  let answered = false
  new MutationObserver(() => {
    answered ||= root.querySelector('.zelplayerui__feedback-icon.quickseek-fwd') !== null
  }).observe(root, { childList: true, subtree: true })
  // At 1200 of 1280 pixels, close to the right edge; the second double click, at 640, is in the
  // middle.
  await userEvent.dblClick(root, { position: { x: 1200, y: 250 } })
  expect(told).toContainEqual([UserEvents.SEEK_QUICK, { origin: 'zone_tap', forward: true, value: 10 }])
  await soon(() => expect(player.getCurrentTime()).toBeGreaterThan(9))
  await soon(() => expect(answered).toBe(true))
  expect(told.map(([name]) => name)).not.toContain(UserEvents.FULLSCREEN_ENTER)

  await userEvent.dblClick(root, { position: { x: 640, y: 250 } })
  expect(told.map(([name]) => name)).toContain(UserEvents.FULLSCREEN_ENTER)
  expect(seeks(told)).toBe(1)
})

test('a closed volume slider takes no clicks from the edge of the picture behind it', async () => {
  const { player, root, told } = await playFilm({ width: 700 })
  // Waits until the slider has its place near the right edge, as its position decides where the
  // click goes.
  const { x, y, width, height } = await soon(() => {
    const place = root.querySelector('.volume-component input')!.getBoundingClientRect()
    expect(place.x).toBeGreaterThan(600)
    return place
  })
  await userEvent.dblClick(root, { position: { x: x + width / 2, y: y + height / 2 } })
  // One seek and an untouched volume: the click went through the slider to the edge behind.
  expect([seeks(told), player.getVolume()]).toEqual([1, 1])
})

test('buttons on the picture take the first click, but not the tap that brings them out', async () => {
  const { root, control } = await playFilm({ width: 700, isIdle: true })
  const place = { clientX: 350, clientY: 300 }
  // The button exists even while hidden; what counts is whether a click at this point would reach
  // it.
  const isAtPlace = () => control('Mettre en pause').contains(document.elementFromPoint(350, 300))
  await soon(() => expect(root.matches('.noCursor')).toBe(true))
  root.dispatchEvent(new MouseEvent('mousemove'))
  await nextTick()
  expect(isAtPlace()).toBe(true)

  // The player has to fall idle again, or the first tap would already find the buttons out.
  await soon(() => expect([root.matches('.noCursor'), isAtPlace()]).toEqual([true, false]))
  const changedTouches = [new Touch({ identifier: 1, target: root, ...place })]
  /** Whether the browser lets a click follow. */
  const tap = async () => {
    root.dispatchEvent(new TouchEvent('touchstart'))
    await nextTick()
    // `dispatchEvent` returns false if a listener called `preventDefault`, which keeps the browser
    // from sending a click after the touch.
    return root.dispatchEvent(new TouchEvent('touchend', { cancelable: true, changedTouches }))
  }
  expect([await tap(), await tap()]).toEqual([false, true])
})

test('touches count in pairs of at most 300 ms', async () => {
  const { root, told } = await playFilm()
  const edge = root.querySelector('.zelplayerui__tap-zone--left')!
  const seeksAfter = (...times: number[]) => {
    const before = seeks(told)
    for (const time of times) {
      const touch = new TouchEvent('touchstart', { bubbles: true, cancelable: true })
      // `timeStamp` is read-only and set by the browser, so a property on the event itself hides
      // it.
      edge.dispatchEvent(Object.defineProperty(touch, 'timeStamp', { value: time }))
    }
    return seeks(told) - before
  }
  expect(seeksAfter(1000, 1350)).toBe(0)
  expect(seeksAfter(2000, 2250)).toBe(1)
  // The first two touches make a pair and are used up, so the third starts a new one instead of
  // seeking again.
  expect(seeksAfter(3000, 3100, 3200)).toBe(1)
  // Pairs with the touch left over at 3200, 250 ms earlier.
  expect(seeksAfter(3450)).toBe(1)
})
