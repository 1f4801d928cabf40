/*
 * Drives whole players in a browser through the calls that a host makes, and compares what the
 * player answers, what its video element does and what the host was told. `told` gathers the
 * notices in order. Films play in real time, so the steps that depend on playback wait with
 * `soon`; only the rating test replaces timers.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { CsaLevel, ErrorType, ServiceType, UserEvents, ZelPlayerUiEvents } from '.'
import { film, type Player, playFilm, showPlayer, soon } from './testing/player'

const names = (told: unknown[][]) => told.map(([name]) => name)

test('a host plays a film from where it was left, and hears of it', async () => {
  const { player, root, video, told } = showPlayer()
  expect(() => player.load({ url: film })).toThrow(ErrorType.NOT_INITIALIZED)
  await player.init({ type: ServiceType.ONDEMAND, emitPlayerTimeUpdate: true, useStorageForVolume: false })
  // `init` holds until `reset`: a second one is refused here, while after the reset below `load`
  // is refused until a new `init`.
  await expect(player.init()).rejects.toBe(ErrorType.ALREADY_INITIALIZED)
  expect(names(told)).not.toContain(ZelPlayerUiEvents.VOLUME_CHANGE)

  player.setContentData({ id: 'F1', title: 'Le 6 h 12' })
  player.load({ url: film, startTime: 10 })
  // Past 10.2 the film not only stands at its start time 10 but runs.
  await soon(() => expect(player.getCurrentTime()).toBeGreaterThan(10.2))
  expect([player.getDuration(), player.getPlayerState(), video.id]).toEqual([
    32,
    'PLAYING',
    expect.stringMatching(/^zelplayerui_\d+$/),
  ])
  expect(told).toContainEqual(['zelplayerui/content/video/time', { id: 'F1', time: player.getCurrentTime() }])
  const times = told.filter(([name]) => name === ZelPlayerUiEvents.PLAYER_CURRENT_TIME)
  // No time before 10 was told, so the host never saw the film at 0 before the jump.
  expect(Math.min(...times.map(([, time]) => time as number))).toBeGreaterThanOrEqual(10)

  player.reset()
  expect(() => player.load({ url: film })).toThrow(ErrorType.NOT_INITIALIZED)
  await soon(() => expect([player.getContentData(), root.querySelector('button')]).toEqual([null, null]))
  await player.init({ useStorageForVolume: false })
  player.load({ url: film })
  await soon(() => expect(player.getPlayerState()).toBe('PLAYING'))
})

test('the volume that is told is the one that is heard, also in a player that begins anew', async () => {
  const { player, video, told } = await playFilm()
  player.setVolume(0.4)
  player.reset()
  expect(told).toContainEqual([ZelPlayerUiEvents.VOLUME_CHANGE, 0.4])
  await player.init({ useStorageForVolume: false })
  // With storage off, the 0.4 from before the reset does not come back: player and element both
  // begin at 1.
  expect([player.getVolume(), video.volume]).toEqual([1, 1])
  // No control is on the page yet.
  player.decreaseVolume()
  await soon(() => expect([player.getVolume(), video.volume]).toEqual([0.9, 0.9]))
})

// Levels are compared exactly. Three steps of 0.1 down from 1 must give 0.7, where plain
// subtraction of floating-point numbers would end at 0.7000000000000001.
test.each<[when: string, set: (player: Player) => void, level: number]>([
  ['while the next film loads', (player) => (player.load({ url: film }), player.setVolume(0.4)), 0.4],
  ['between two films', (player) => (player.stop(), player.setVolume(0.4), player.load({ url: film })), 0.4],
  [
    'on the element itself',
    (player) => (player.stop(), (player.getVideoElement()!.volume = 0.4), player.load({ url: film })),
    0.4,
  ],
  ['three steps at once', (player) => [1, 2, 3].forEach(() => player.decreaseVolume()), 0.7],
])('a volume set %s is told and heard alike', async (_, set, level) => {
  const { player, video, told } = await playFilm()
  set(player)
  // Looks only once the film plays, so that a load which put the old volume back would be noticed.
  await soon(() => expect(player.getPlayerState()).toBe('PLAYING'))
  expect([player.getVolume(), video.volume]).toEqual([level, level])
  expect(told.findLast(([name]) => name === ZelPlayerUiEvents.VOLUME_CHANGE)).toContain(level)
})

test('a film that cannot be had ends with an error, and the next one plays', async () => {
  const { player, told } = showPlayer()
  await player.init({ useStorageForVolume: false })
  player.load({ url: film.replace('shapes', 'nothing') })
  // The error is told just before the state, so it is the last entry but one.
  await soon(() => expect(told.at(-2)).toMatchObject([{ code: 1001, message: 'BAD_HTTP_STATUS_MANIFEST' }]))
  expect(told.at(-1)).toEqual([ZelPlayerUiEvents.PLAYER_STATE, 'STOPPED'])
  player.load({ url: film })
  await soon(() => expect(player.getPlayerState()).toBe('PLAYING'))
})

test('a rated title begins with its age, and only then is it loaded', async () => {
  const { player, root } = showPlayer()
  await player.init({ useStorageForVolume: false })
  player.enableCsaPanel(true)
  // Only these two are replaced, so the rating can be run through at once while promises and
  // `nextTick` still work by themselves.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const load = async (csa: CsaLevel) => {
    player.setContentData({ csa })
    player.load({ url: film })
    await nextTick()
  }
  const seen = () => [
    root.querySelector('.zelplayerui__csa__panel')?.textContent.trim(),
    player.getPlayerState(),
  ]

  await load(CsaLevel.CSA16)
  vi.advanceTimersByTime(4000)
  expect(seen()).toEqual(['interdit aux moins de 16 ans', 'STOPPED'])
  // The host stops during the rating and loads another title: the first one is never loaded.
  player.stop()
  await load(CsaLevel.CSA12)
  // Counts from the second load, whose panel ends at 4990 + 10 = 5000 ms. Had the first title's
  // timer survived the stop at 4000, it would have run out within this stretch.
  vi.advanceTimersByTime(4990)
  expect(seen()).toEqual(['interdit aux moins de 12 ans', 'STOPPED'])
  vi.advanceTimersByTime(10)
  await nextTick()
  expect(seen()).toEqual([undefined, 'BUFFERING'])

  player.stop()
  await load(CsaLevel.ALL)
  expect(seen()).toEqual([undefined, 'BUFFERING'])
})

test('when the browser refuses to start, a large button does', async () => {
  const { player, root, control, video, told } = showPlayer()
  await player.init({ useStorageForVolume: false })
  player.setContentData({ covers: [{ format: 'COVER', url: 'data:,' }] })
  // A browser that forbids playing without a user's gesture rejects `play` with this error.
  const play = vi.spyOn(video, 'play').mockRejectedValue(new DOMException('', 'NotAllowedError'))
  player.load({ url: film })
  await soon(() => expect(document.activeElement?.className).toBe('zelplayerui__play-icon'))
  // Behind the button the film shows, not its cover.
  await soon(() => expect(root.querySelector('.zelplayerui__loading-cover')).toBeNull())
  // The real `play` must be back before the click, or the button's start would be refused as well.
  play.mockRestore()
  ;(document.activeElement as HTMLElement).click()
  await soon(() => expect(player.getPlayerState()).toBe('PLAYING'))
  expect(names(told)).toEqual(
    expect.arrayContaining([UserEvents.PLAY_IN_LIVE, UserEvents.PLAY_PLACEHOLDER_CLICK]),
  )
  expect(control('Mettre en pause')).toBeTruthy()
})

test('two players on one page know nothing of each other', async () => {
  const [one, other] = [await playFilm(), await playFilm()]
  one.player.setMute(true)
  // Waits until the mute was told at all; otherwise its absence from the other player's notices
  // would prove nothing.
  await soon(() => expect(names(one.told)).toContain(ZelPlayerUiEvents.VOLUME_MUTE))
  one.player.reset()
  expect(names(other.told)).not.toContain(ZelPlayerUiEvents.VOLUME_MUTE)
  expect([other.player.getPlayerState(), other.player.getMute()]).toEqual(['PLAYING', false])
})

test('subtitles are drawn once, in the style of the user', async () => {
  const { player, root } = await playFilm()
  player.setSubtitleStyle({
    font: 'Georgia',
    fontSize: '3rem',
    fontColor: '#ffff00',
    backgroundColor: '#000000',
  })
  player.enableText(true)
  await soon(() => expect(root.querySelector('.zelplayerui__captions p span')?.textContent).toBeTruthy())
  const { fontFamily, fontSize, color, backgroundColor } = getComputedStyle(
    root.querySelector('.zelplayerui__captions p span')!,
  )
  // 3rem are 48px at the browser's usual root size of 16px, and `getComputedStyle` gives the hex
  // colours back as rgb.
  expect([fontFamily, fontSize, color, backgroundColor]).toEqual([
    expect.stringMatching(/^Georgia/),
    '48px',
    'rgb(255, 255, 0)',
    'rgb(0, 0, 0)',
  ])
  // Yellow on white is refused as a pair, though the same yellow passed on black above.
  expect(() => player.setSubtitleStyle({ fontColor: '#ffff00', backgroundColor: '#ffffff' })).toThrow(
    ErrorType.NOT_ALLOWED_STYLE_COLOR_COUPLE,
  )
  // The refused call named no font, and the one set before it still holds.
  expect(player.getSubtitleStyle().font).toBe('Georgia')
})
