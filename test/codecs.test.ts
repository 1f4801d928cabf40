/*
 * Widens the manifests that the operator's media module answers with, then has a signed-on user
 * download such a film and play it with the network gone. The mock wraps the real module and
 * changes nothing but manifest.mpd, so fragments come from the original answers. The test passes
 * when the video element reports both decoded frames and decoded sound.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type * as Media from '../operator/media'
import { answerFirstQuestion } from './application'
import { testUser, type TestUser } from './user'

/** Offers each film also in HEVC, with a key of its own and the sound in E-AC-3, and for quick search: those come first. */
vi.mock('../operator/media', async (original) => {
  const media = await original<typeof Media>()
  const { keyIdOf } = await import('../operator/media/keys')
  // Gives back a video set as three and a sound set as two. Ids stay distinct by a leading digit:
  // id="1" becomes id="91" in the HEVC copy and id="81" in the quick one.
  const forOthers = (set: string) => {
    const copy = set.replace(/(AdaptationSet|Representation) id="/g, '$1 id="9')
    const hevc = copy
      .replace(/avc1[^"]*/g, 'hvc1.1.6.L93.B0')
      .replace(/mp4a[^"]*/g, 'ec-3')
      .replace(/<cenc:pssh>.*<\/cenc:pssh>/g, '')
      .replace(/default_KID="[^"]*"/g, `default_KID="${keyIdOf('other')}"`)
    // Keeps the codec and key of the original. Without the g flag the last replacement hits the
    // first > alone, the end of the opening tag, so the property becomes the set's first child.
    const quick = copy
      .replace(/ id="9/g, ' id="8')
      .replace(/>/, '><EssentialProperty schemeIdUri="http://dashif.org/guidelines/trickmode" value="1"/>')
    return hevc + (set.includes('"video"') ? quick : '') + set
  }
  return {
    ...media,
    async answerMedia(title: string, path: string) {
      const answer = await media.answerMedia(title, path)
      if (!answer || path !== 'manifest.mpd') return answer
      const manifest = Buffer.from(answer.body)
        .toString()
        .replace(/ *<AdaptationSet [^>]*"(video|audio)".*?<\/AdaptationSet>/gs, forOthers)
      return { ...answer, body: Buffer.from(manifest) }
    },
  }
})

let user: TestUser
beforeAll(async () => {
  user = await testUser()
})
afterAll(() => user.leave())

test('a film that its operator offers in several codecs plays without a network, with picture and sound', async () => {
  await answerFirstQuestion(user.window)
  await user.signOnAs('jeanne')
  await user.sees('V4', 'UNKNOWN medium')
  await user.download('V4')
  await user.sees('V4', 'FINISHED medium')
  await user.loseNetwork()
  await user.press('Mes téléchargements', 'tab')
  await user.press('Lire Les Horlogers de Valmuret')
  const seen = await user.window.waitForFunction(() => {
    const video = document.querySelector('video') as
      (HTMLVideoElement & { webkitDecodedFrameCount: number; webkitAudioDecodedByteCount: number }) | null
    // Undefined keeps the wait going; two seconds of film give both counters time to rise.
    if (!video || video.currentTime < 2) return undefined
    return { frames: video.webkitDecodedFrameCount, sound: video.webkitAudioDecodedByteCount }
  })
  const { frames, sound } = (await seen.jsonValue())!
  expect(frames).toBeGreaterThan(20)
  expect(sound).toBeGreaterThan(5000)
})
