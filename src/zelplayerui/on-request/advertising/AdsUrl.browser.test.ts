/*
 * Checks the layer that lies over the player during an ad. Each row plays a film, puts an ad clip
 * into the store by hand and clicks on the player. The click has to be reported whether or not the
 * layer holds a link.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import type { InitOptions } from '../..'
import { coreOf } from '../../testing/core-of'
import { playFilm, soon } from '../../testing/player'

const site = 'https://lavoir.example/'

// The columns are the configuration, the clip's address and the link expected; undefined means
// that there is no link at all.
test.each<[InitOptions['adInsertionConfig'] | undefined, string, string | undefined]>([
  [{ enable: true }, site, site],
  [undefined, site, undefined],
  [{ enable: true, openClickThroughUrl: false }, site, undefined],
  // The address comes from outside: it must not run anything here.
  [{ enable: true }, 'javascript:alert(1)', undefined],
])('with %j a click on %s is reported, and opens %s', async (adInsertionConfig, clipThroughUrl, opened) => {
  const { player, root } = await playFilm(adInsertionConfig ? { adInsertionConfig } : {})
  const { playerStore, playerService } = coreOf(player)
  const reported = vi.spyOn(playerService, 'adClick')
  const layer = () => root.querySelector<HTMLElement>('.zelplayerui__ads-url')
  expect(layer()).toBeNull()

  playerStore.isPlayingAds = true
  playerStore.currentAdClip = { id: 'spot', clipThroughUrl }
  await soon(() => expect(layer()).not.toBeNull())
  const link = layer()!.querySelector('a')
  expect(link?.href).toBe(opened)
  // Keeps the browser from following the link.
  link?.addEventListener('click', (event) => event.preventDefault())
  await userEvent.click(root, { position: { x: 400, y: 200 } })
  expect(reported).toHaveBeenCalledOnce()
})
