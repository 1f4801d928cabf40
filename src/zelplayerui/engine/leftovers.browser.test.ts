import { expect, test, vi } from 'vitest'
import { cdp } from 'vitest/browser'
import { watchTimers } from '@/lib/media-engine/testing/timers'
import { ZelPlayerUiEvents } from '../events'
import { film, playFilm, soon } from '../testing/player'

/** What the page still holds after a garbage collection. */
async function measure(): Promise<Record<string, number>> {
  const browser = cdp() as unknown as {
    send(method: string): Promise<{ metrics: { name: string; value: number }[] }>
  }
  await browser.send('Performance.enable')
  for (let turn = 0; turn < 3; turn++) await browser.send('HeapProfiler.collectGarbage')
  const { metrics } = await browser.send('Performance.getMetrics')
  return Object.fromEntries(metrics.map(({ name, value }) => [name, value]))
}

/** Loads films one after the other in a player that is removed afterwards. Every tenth film plays. */
async function watch(films: number): Promise<void> {
  const { player, told, remove } = await playFilm()
  for (let each = 1; each <= films; each++) {
    player.load({ url: film, startTime: each % 30 })
    await soon(() => expect(told).toContainEqual([ZelPlayerUiEvents.PLAYER_LOADED_METADATA]))
    if (each % 10 === 0) await soon(() => expect(player.getPlayerState()).toBe('PLAYING'))
    told.splice(0)
  }
  await remove()
}

test('a hundred films in one player leave no memory, listener or timer behind', async () => {
  const timers = watchTimers()
  const leave = async (films: number) => {
    await watch(films)
    await soon(() => expect(timers.size).toBe(0))
    // The mocks would keep the callbacks of the timers in memory.
    vi.clearAllMocks()
    return measure()
  }
  const few = await leave(10)
  const many = await leave(100)
  expect(many['JSEventListeners']).toBeLessThanOrEqual(few['JSEventListeners']!)
  expect(many['Nodes']).toBeLessThanOrEqual(few['Nodes']!)
  // The browser itself keeps some compiled code, and a note of each request.
  expect(many['JSHeapUsedSize']! - few['JSHeapUsedSize']!).toBeLessThan(4e6)
}, 1_200_000)
