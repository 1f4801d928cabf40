/*
 * Drives a whole player in a browser page against a simulated television, to see that orders reach
 * the receiver and that its reports reach the player. Each test begins with `castTo`, which plays
 * a film locally, enables casting and waits for the framework's options, and then connects the
 * television itself. Orders are read from `television.asked`, mostly by taking off the last one,
 * so the order of steps matters. In the other direction, `connect`, `tell` and `say` bring changes
 * from the television. `soon` waits wherever a result has to pass through a promise or a rendering
 * first.
 */
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { ContentEvents, UserEvents, ZelPlayerUiEvents } from '../..'
import { coreOf } from '../../testing/core-of'
import { playFilm, press, soon } from '../../testing/player'
import { Television } from '../../testing/Television'

// The tests click real controls, so the page gets a fixed size with room for them.
beforeAll(() => page.viewport(1280, 600))

/**
 * Carries only the fields that the player reads, hence the cast through `unknown`.
 */
const track = (trackId: number, type: string, language: string, subtype?: string) =>
  ({ trackId, trackContentId: `${trackId}`, type, language, subtype }) as unknown as chrome.cast.media.Track
/**
 * Two tracks of each type, so a choice of one can be seen to leave the other type alone. The
 * duration of 100 makes the end easy to reach when seeking.
 */
const film = {
  duration: 100,
  metadata: { title: 'Trois clés', images: [{ url: 'data:,' }] },
  tracks: [
    track(1, 'AUDIO', 'fre'),
    track(2, 'AUDIO', 'eng'),
    track(7, 'TEXT', 'fre', 'SUBTITLES'),
    track(8, 'TEXT', 'eng', 'CAPTIONS'),
  ],
}

/** A film that plays here, and a television that waits for one. */
async function castTo(television = new Television()) {
  const shown = await playFilm()
  // The framework is a global of the page. If it stayed, the player of the next test would find
  // this television.
  onTestFinished(() => void Reflect.deleteProperty(window, 'cast'))
  // Casting is enabled before the television is announced, so the player has to wait for the
  // framework.
  shown.player.enableCast('A1B2C3D4')
  television.announce()
  await soon(() => expect(television.asked).not.toEqual([]))
  television.film = film
  // A function, because the panel and its text change in the course of a test.
  const text = () => shown.root.querySelector('.zelplayerui__cast-panel')?.textContent?.trim()
  return { ...shown, television, text }
}

test('the film goes on on the television, and everything done here happens there', async () => {
  const { player, root, video, told, control, television, text } = await castTo()
  const options = ['options', { receiverApplicationId: 'A1B2C3D4', autoJoinPolicy: 'ORIGIN_SCOPED' }]
  // `splice(0)` also empties the list, so finding the options again at the end proves that they
  // were set a second time.
  expect(television.asked.splice(0)).toEqual([options])
  television.connect('CONNECTING')
  await soon(() => expect(text()).toBe('Connexion à votre Chromecast'))
  television.connect()
  await soon(() => expect(text()).toBe('Prêt à caster'))

  // Once connected, the ordinary `load` goes to the television. The empty object in its record
  // shows that no further request fields were set.
  player.load({ url: 'https://films.example/keys.mpd' })
  await soon(() => expect(player.getPlayerState()).toBe('PLAY'))
  expect(television.asked.pop()).toEqual([
    'load',
    { contentId: 'https://films.example/keys.mpd', contentType: 'application/dash+xml' },
    {},
  ])
  expect(player.getContentData()?.title).toBe('Trois clés')
  await soon(() => expect(root.querySelector('.zelplayerui__cast-panel_poster')).not.toBeNull())

  // 95 and 10 make 105, which is held at the duration. Both the order to the television and the
  // player's own time have to say 100.
  television.moveTo(95)
  await userEvent.click(control('avancer de 10 secondes'))
  expect(television.asked.pop()).toEqual(['seek', 100])
  expect(player.getCurrentTime()).toBe(100)
  const seen = [ContentEvents.VIDEO_PLAYBACK_TIME, { id: player.getContentData()?.id, time: 100 }]
  await soon(() => expect(told).toContainEqual(seen))
  await soon(() => expect(root.querySelector('.timecode-container')).toBeNull())

  player.focusPlayer()
  press(' ')
  // Checked without waiting, since the service sets the state in the same step in which it sends
  // the toggle.
  expect([player.getPlayerState(), television.screen.isPaused]).toEqual(['PAUSED', true])
  await userEvent.click(await soon(() => control('Lecture')))
  expect([player.getPlayerState(), television.screen.isPaused]).toEqual(['PLAY', false])
  // The film resumed on the television only. The video element of the page must not start with it.
  expect(video.paused).toBe(true)

  // Stopping takes the content away, so the panel goes back to the text of a connected television
  // without a film.
  player.stop()
  await soon(() => expect(text()).toBe('Prêt à caster'))
  expect(player.getPlayerState()).toBe('STOPPED')

  player.reset()
  // No id is given this time, yet the same options are expected: the earlier id outlives the
  // reset.
  player.enableCast()
  await soon(() => expect(television.asked).toContainEqual(options))
})

test('languages are changed on the television, sound and subtitles each for itself', async () => {
  const { player, control, television } = await castTo()
  television.connect()
  player.load({ url: 'film' })
  await soon(() => expect(player.getContentData()?.title).toBe('Trois clés'))
  await userEvent.click(control('Langues'))
  const choose = async (list: string, name: string, ids: number[]) => {
    // Looked up anew on each call, as the list may be rendered again after a choice.
    const entry = () => [...control(list).children].find((each) => each.textContent!.trim() === name)!
    await userEvent.click(await soon(entry))
    expect(television.asked.pop()).toEqual(['tracks', ids])
    // The mark appears only after the receiver has accepted the tracks and the service has updated
    // the stores.
    await soon(() => expect(entry().getAttribute('aria-checked')).toBe('true'))
  }
  // The ids build on one another: sound 1 stays when subtitles 8 are chosen, 8 stays when the
  // sound becomes 2, and switching the subtitles off leaves 2 alone.
  await choose('Sélection des sous-titres', 'Malentendants', [1, 8])
  await choose('Sélection de la langue audio', 'Anglais', [2, 8])
  await choose('Sélection des sous-titres', 'Désactivés', [2])
})

test('a change by the remote control shows here, and one that was made here is not reported back', async () => {
  const { player, told, control, television } = await castTo()
  television.connect()
  player.load({ url: 'film' })
  // The level is rounded on arrival, 0.456 to 0.46.
  television.tell({ volumeLevel: 0.456 })
  const { playerStore } = coreOf(player)
  expect(playerStore.volume).toBe(0.46)
  // Set up after the first report, so it counts only what the player's own change causes.
  const volume = vi.spyOn(playerStore, 'volume', 'set')
  // The television gets 0.3, and its report of that level must not be written to the store again.
  coreOf(player).bus.emit(UserEvents.VOLUME_CHANGE, { origin: 'key_press', level: 0.3 })
  expect(television.screen.volumeLevel).toBe(0.3)
  expect(volume).not.toHaveBeenCalled()

  await userEvent.click(control('Désactiver le son'))
  expect(television.screen.isMuted).toBe(true)
  // The television is unmuted from its own side. The button has to offer muting again, and the
  // next click must mute and not unmute.
  television.tell({ isMuted: false })
  await userEvent.click(await soon(() => control('Désactiver le son')))
  expect([television.screen.isMuted, player.getMute()]).toEqual([true, true])

  // The connection was lost for a moment.
  television.connect('CONNECTING')
  television.connect()
  // Had the session kept its listeners through the lost connection, this error would be told
  // twice. The text without JSON must not be told at all, so one entry remains.
  television.say('{"code":7}')
  television.say('no JSON')
  expect(told.filter(([name]) => name === ZelPlayerUiEvents.CAST_ERROR)).toEqual([
    [ZelPlayerUiEvents.CAST_ERROR, { code: 7 }],
  ])

  // The next film plays here, as loud as the one before.
  television.tell({ volumeLevel: 0.2 })
  // The level of 0.2 belonged to the television. After the connection ends the player is back at
  // its own volume, 1.
  television.connect('NOT_CONNECTED')
  expect(playerStore.volume).toBe(1)
})

test('the television keeps its volume when the next film is sent to it, and when it is muted from here', async () => {
  const { player, video, control, television } = await castTo()
  television.connect()
  television.tell({ volumeLevel: 0.2, isMuted: true })
  // The listener is added before `load`, or the event could pass unseen. Waiting for it makes sure
  // that the local video has been unloaded before the volume is compared.
  const emptied = new Promise((resolve) => video.addEventListener('emptied', resolve))
  player.load({ url: 'film' })
  await emptied
  const { playerStore } = coreOf(player)
  expect([playerStore.volume, playerStore.muted]).toEqual([0.2, true])
  await userEvent.click(await soon(() => control('Activer le son')))
  // Unmuting changes only the mute state. The level of 0.2 that the television had is kept.
  expect([player.getVolume(), television.screen.isMuted]).toEqual([0.2, false])
})

test('a refused film ends the wait for it, and without a television nothing can be cast', async () => {
  const television = new Television()
  // This television refuses to load films.
  television.isBroken = true
  const { player, remove } = await castTo(television)
  // Without a session `cast` throws at once instead of returning a promise that rejects.
  expect(() => player.cast({ entity: 'keys' })).toThrow('You can not cast stream if no cast session is found')
  television.connect()
  player.cast({ entity: 'keys', credentials: 'jeanne', currentTime: 0 })
  // The starting time of 0 is missing from the request because falsy options are left out.
  expect(television.asked.pop()).toEqual([
    'load',
    { contentId: 'keys', contentType: 'application/dash+xml', entity: 'keys' },
    { credentials: 'jeanne' },
  ])
  player.load({ url: 'film' })
  // BUFFERING is set before the request is answered, and the refusal then turns it into STOPPED.
  expect(player.getPlayerState()).toBe('BUFFERING')
  await soon(() => expect(player.getPlayerState()).toBe('STOPPED'))

  // The television stays connected; the next player of the page finds it so.
  await remove()
  const next = await playFilm()
  // Added before `enableCast`, which reports the existing connection without any change on the
  // television.
  next.player.addEventListener('playerEvent', (...[, state]) => {
    if (state === 'CONNECTED') next.player.load({ url: 'next film' })
  })
  next.player.enableCast()
  await soon(() => expect(television.asked.at(-1)).toMatchObject(['load', { contentId: 'next film' }, {}]))
})
