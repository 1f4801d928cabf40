/*
 * Plays a real film in the browser and checks what a host sees through the public operations and
 * the events it is told. `told` collects those events as arrays with the name first. Whatever
 * depends on playback or on a promise is awaited with `soon`, while effects expected at once are
 * checked directly after the call.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import {
  ContentEvents,
  CsaLevel,
  type Playlist,
  type PlaylistItem,
  PlaylistType,
  ServiceType,
  UserEvents,
  ZelPlayerUiEvents,
} from '..'
import { film, playFilm, showPlayer, soon } from '../testing/player'

/**
 * Seconds, the unit of `diffusionDate` and of the clock offset.
 */
const now = () => Date.now() / 1000
const ends = (told: unknown[][]) => told.filter(([name]) => name === ContentEvents.PROGRAM_END)

test('a playlist goes from one video to the next, and each goes on where it was left', async () => {
  const { player } = await playFilm()
  const playlist: Playlist = {
    type: PlaylistType.SEASON,
    items: [
      { content: { id: 'one' }, stream: { url: film }, startTime: 8 },
      { content: { id: 'lost' }, stream: () => Promise.reject(new Error('gone')) },
      { content: { id: 'two' }, stream: async () => ({ url: film }) },
    ],
  }
  player.setPlaylist(playlist)
  // This content is not in the playlist, so the next index is 0.
  player.setContentData({ id: 'something else' })
  expect(player.getNextPlaylistIndex()).toBe(0)
  // The last index is 2, so asking for 3 has to leave the content as it is.
  player.loadPlaylist(3)
  expect(player.getContentData()?.id).toBe('something else')

  player.loadPlaylist()
  await soon(() => expect(player.getCurrentTime()).toBeGreaterThan(8))
  expect(player.getNextPlaylistIndex()).toBe(1)
  // The stream of item 1 is rejected; item 2, asked for right after it, must still load.
  player.loadPlaylist(1)
  player.loadPlaylist(2)
  await soon(() => expect(player.getContentData()?.id).toBe('two'))
  expect(player.getNextPlaylistIndex()).toBeNull()
  // The position reached is written into the host's own item, which began at 8.
  expect(playlist.items[0]!.startTime).toBeGreaterThan(8)
})

test('at its end a video makes room for the next one, and can be seen again from its beginning', async () => {
  const { player } = await playFilm()
  const items = ['one', 'two'].map((id) => ({ content: { id }, stream: { url: film } }))
  player.setPlaylist({ type: PlaylistType.PACK, items })
  player.loadPlaylist(0)
  await soon(() => expect(player.getPlayerState()).toBe('PLAYING'))
  // Leaves 0.3 seconds to play, so the film reaches its end by itself.
  player.seek(player.getDuration() - 0.3)
  await soon(() => expect(player.getContentData()?.id).toBe('two'))
  await soon(() => expect(player.getCurrentTime()).toBeLessThan(5))
  player.loadPlaylist(0)
  await soon(() => expect(player.getPlayerState()).toBe('PLAYING'))
  // A position saved near the end would start the film there again; below 5 shows that it began
  // anew.
  await soon(() => expect(player.getCurrentTime()).toBeLessThan(5))
  expect(player.getContentData()?.id).toBe('one')
})

test('a stream that arrives late does not replace what was asked for after it', async () => {
  const { player } = await playFilm({ content: { id: 'first' } })
  // Holds the functions that deliver each stream, so the test decides when an address arrives.
  const addresses: (() => void)[] = []
  const stream = () => new Promise<{ url: string }>((give) => addresses.push(() => give({ url: film })))
  player.setPlaylist({ type: PlaylistType.SEASON, items: [{ content: { id: 'late' }, stream }] })
  const comesAfter = async (act: () => void) => {
    player.loadPlaylist()
    act()
    // Works only if `loadPlaylist` has already asked for the stream by the time it returns.
    addresses.pop()!()
    // One turn of the timer lets the promise handlers run before the content is read.
    await new Promise((resolve) => setTimeout(resolve))
    return player.getContentData()?.id
  }
  expect(await comesAfter(() => player.load({ url: film }))).toBe('first')
  expect(await comesAfter(() => player.stop())).toBe('first')
  expect(player.getPlayerState()).toBe('STOPPED')
  // With nothing in between, the late stream does take effect, which shows that the helper waits
  // long enough for the two cases above.
  expect(await comesAfter(() => undefined)).toBe('late')
})

test('behind its age rating a film takes nothing over from the one before', async () => {
  const { player, told } = await playFilm({ emitPlayerTimeUpdate: true })
  const episode = { id: 'rated', csa: CsaLevel.CSA12, duration: 52 }
  const item: PlaylistItem = { content: episode, stream: { url: film } }
  player.enableCsaPanel(true)
  player.setPlaylist({ type: PlaylistType.SEASON, items: [item] })
  // A position of 20 makes it visible if the next film takes over the old time.
  player.seek(20)
  await soon(() => expect(player.getCurrentTime()).toBeGreaterThan(20))
  player.loadPlaylist()
  expect(player.getPlayerState()).toBe('STOPPED')
  // Empties the array in place, because new events are added to this same one.
  told.splice(0)
  await soon(() => expect(player.getPlayerState()).toBe('PLAYING'))
  await soon(() => expect(item.startTime).toBeGreaterThan(0))
  const times = told.filter(([name]) => name === ZelPlayerUiEvents.PLAYER_CURRENT_TIME)
  expect(Math.max(...times.map(([, time]) => Number(time)))).toBeLessThan(20)
  // The host's own record has not changed.
  expect(episode.duration).toBe(52)
})

test('the host of a live service hears once that a programme is over', () => {
  const { player, told } = showPlayer()
  player.setServiceType(ServiceType.LIVE)
  // Without a `diffusionDate` no end can be worked out, so no event is due.
  player.setContentData({ id: 'unknown', duration: 60 })
  // Began 120 seconds ago and lasted 60, so it ended a minute ago.
  player.setContentData({ id: 'over', diffusionDate: now() - 120, duration: 60 })
  expect(ends(told)).toEqual([[ContentEvents.PROGRAM_END, 'over']])
  player.setContentData({ id: 'on air', diffusionDate: now() - 120, duration: 3600 })
  // A negative offset puts the clock ahead: 120 + 600 = 720 seconds into a programme of 3600, so
  // it is still on air.
  player.setClockOffset(-600)
  expect(ends(told)).toHaveLength(1)
  player.setClockOffset(-7200)
  // With 7200 the programme was already over; 7300 changes nothing about that and must not send a
  // second event.
  player.setClockOffset(-7300)
  expect(ends(told).slice(1)).toEqual([[ContentEvents.PROGRAM_END, 'on air']])
})

test('a live stream reports to its host every quarter of an hour, a film does not', async () => {
  // Only intervals are faked, so that playback and other timers go on in real time. This has to
  // come before the players are made, or their intervals would be real ones.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  const live = await playFilm({ type: ServiceType.LIVE })
  const film = await playFilm()
  // Twice the interval of 900,000 milliseconds, hence two reports.
  vi.advanceTimersByTime(1_800_000)
  const reports = [live, film].map(
    ({ told }) => told.filter(([name]) => name === UserEvents.KEEP_ALIVE).length,
  )
  expect(reports).toEqual([2, 0])
})
