/*
 * Takes one player through three streams of the same protected film in a real browser: one with a
 * stored Widevine licence, one with a session that does not exist, and one with a fresh licence
 * through `reload`. The order matters, as the last step has to recover from the error of the
 * second.
 */
import { expect, test } from 'vitest'
import { protectedFilm, storeLicence } from '@/lib/media-engine/testing/player'
import { showPlayer, soon } from '../testing/player'

const stream = (sessionId: string) => ({
  url: protectedFilm,
  protData: {
    'com.widevine.alpha': {
      sessionType: 'persistent-license',
      sessionId,
      audioRobustness: 'SW_SECURE_CRYPTO',
      videoRobustness: 'SW_SECURE_DECODE',
    },
  },
})

// The playing time could move on without a picture, so the decoded frames are counted too.
test('a downloaded film plays with its stored licence; without one the host learns why not', async () => {
  const { player, video, told } = showPlayer()
  await player.init({ useStorageForVolume: false })
  player.load(stream(await storeLicence({ type: 'usable', until: null })))
  await soon(() => expect(player.getCurrentTime()).toBeGreaterThan(0.5))
  expect(video.getVideoPlaybackQuality().totalVideoFrames).toBeGreaterThan(5)

  player.load(stream('unknown'))
  await soon(() =>
    expect(told).toContainEqual([
      expect.objectContaining({ category: 6, extMessage: expect.stringContaining('Invalid Session ID') }),
    ]),
  )
  player.reload(stream(await storeLicence({ type: 'usable', until: null })))
  await soon(() => expect(player.getPlayerState()).toBe('PLAYING'))
})
