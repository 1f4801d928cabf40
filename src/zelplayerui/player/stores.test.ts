/*
 * Assigns values to the stores directly, with no mounted player around them, and compares what
 * they then give back. The tests of volume and caption style work on a plain object in place of
 * the browser's storage, which has to be installed before the store reads or writes. The last test
 * covers two functions without state, which turn a width or a breakpoint rule into the names of
 * layouts.
 */
import { describe, expect, test, vi } from 'vitest'
import { computed } from 'vue'
import { PlayerState, ServiceType, TextKind, VideoType } from '../enumerations'
import type { TrackInfo } from '../types'
import { ConfigStore } from './ConfigStore'
import { ContentDataStore } from './ContentDataStore'
import { CustomUiStore } from './CustomUiStore'
import { breakpointAt, breakpointsOf } from './LayoutService'
import { PlayerStore } from './PlayerStore'

/** The browser's storage, which Node.js lacks. */
function storage(values: Record<string, string>) {
  vi.stubGlobal('localStorage', {
    // An absent key gives null, as in a browser, and not undefined.
    getItem: (key: string) => values[key] ?? null,
    setItem: (key: string, value: string) => void (values[key] = value),
  })
  // `setItem` writes to this same object, so a test sees later saves in it.
  return values
}

describe('the player store', () => {
  test('ignores invalid values, and saves valid ones', () => {
    const saved = storage({})
    const store = new PlayerStore()
    // Only 0.4 is valid: two values lie outside 0 to 1, one is a string, and NaN passes for a
    // number by type alone. The valid one comes first, so that 0.4 at the end proves that none of
    // the others replaced it.
    for (const level of [0.4, 1.5, -0.1, '0.2', NaN]) store.volume = level as number
    store.playerState = 'RUNNING' as PlayerState
    store.duration = undefined as never
    expect([store.volume, store.playerState, store.duration]).toEqual([0.4, PlayerState.STOPPED, Infinity])
    // The whole record is compared: a refused volume must not reach the storage either.
    expect(saved).toEqual({ 'zelplayerui/lastVolume': '0.4' })
  })

  // '2' is readable but out of range, 'null' is what a missing value looks like, and the last text
  // makes the parser throw. The volume is 1 after each of them.
  test.each([
    ['0.25', 0.25],
    ['2', 1],
    ['null', 1],
    ['not JSON', 1],
  ])('a saved volume of %s gives %d', (text, volume) => {
    storage({ 'zelplayerui/lastVolume': text })
    const store = new PlayerStore()
    store.loadVolume()
    expect(store.volume).toBe(volume)
  })

  test('a reset gives the stream its own subtitles back and leaves the saved style', () => {
    const saved = storage({ customCaptionStyle: '{"fontSize":"2rem"}' })
    const store = new PlayerStore()
    store.loadCustomStyle()
    // Only the colour is given, yet the size is still in the saved record below: a change is
    // merged into the loaded style.
    store.changeStyle({ fontColor: '#ffffff' })
    store.isBinauralAvailable = true
    store.reset()
    // The availability of binaural sound outlives the reset, unlike the style in memory.
    expect([store.style, store.isBinauralAvailable]).toEqual([{}, true])
    expect(JSON.parse(saved['customCaptionStyle']!)).toEqual({ fontSize: '2rem', fontColor: '#ffffff' })
  })

  test('what is derived from the tracks follows them', () => {
    const store = new PlayerStore()
    // A `computed` keeps its answer until something reactive that it has read changes, so the
    // second expectation also proves that the getters depend on reactive state.
    const languages = computed(() => [store.canChangeLanguages, store.isHohSubtitle])
    const track = (selected: boolean) => ({ kind: TextKind.Captions, selected }) as TrackInfo
    store.audioTracks = [track(true)]
    expect(languages.value).toEqual([false, false])
    store.textTracks = [track(false), track(true)]
    expect(languages.value).toEqual([true, true])
  })
})

test('the chosen quality gives way to the default one when its level is gone', () => {
  const store = new ConfigStore()
  store.isBitrateLevelEnabled = true
  store.bitrateLevelList = [{ id: 'a', value: 1000 }]
  // With a single level there is nothing to choose, so the flag reads false although it was set to
  // true.
  expect(store.isBitrateLevelEnabled).toBe(false)
  store.bitrateLevelList = [...store.bitrateLevelList, { id: 'b', value: 2000 }]
  store.defaultBitrateLevelId = 'a'
  // No level has this id, so the default 'a' with its 1000 is used.
  store.currentBitrateLevelId = 'c'
  expect(store.currentBitrateLevel?.value).toBe(1000)
  store.currentBitrateLevelId = 'b'
  expect(store.currentBitrateLevel?.value).toBe(2000)
  store.bitrateLevelList = [{ id: 'a', value: 1 }]
  expect(store.currentBitrateLevelId).toBe('a')

  store.serviceType = 'RADIO' as ServiceType
  expect(store.serviceType).toBe(ServiceType.ONDEMAND)
})

test("a host's action stands once, at the end of the playback row unless it says otherwise", () => {
  const store = new CustomUiStore()
  store.addControlBarAction({ id: 'share', ariaLabel: 'first' })
  store.addControlBarAction({ id: 'share', ariaLabel: 'second' })
  store.addHeaderAction({ id: 'share' })
  // The array has to match in length, too, so a second 'share' here, from the repeated call or
  // from the header, would fail the test.
  expect(store.toolbarActionsIn('PLAYBACK_CONTROL_BAR', 'CONTROL_BAR_END')).toMatchObject([
    { ariaLabel: 'first' },
  ])
  expect(store.toolbarActionsIn(undefined, 'CONTROL_BAR_START')).toEqual([])
})

test('a recording counts as being made until its end has passed', () => {
  const store = new ContentDataStore()
  const recording = { type: VideoType.RECORD, recordStatus: 'IN_RECORDING' } as const
  // Without an end time the recording counts as still being made; an end one second ago settles
  // that it is not.
  const contents = [recording, { ...recording, recordEndTime: Date.now() - 1000 }, { type: VideoType.MOVIE }]
  const made = contents.map((content) => {
    store.content = content
    return store.isContentRecording
  })
  expect(made).toEqual([true, false, false])
})

test('the width of the player chooses its layout', () => {
  // Each limit belongs to the wider layout: 768 is already 'md', while the fraction 767.5 is still
  // 'sm'.
  expect([0, 767.5, 768, 1279, 1280, 1679, 1680].map(breakpointAt)).toEqual([
    ...['sm', 'sm', 'md', 'md', 'lg', 'lg', 'xl'],
  ])
  // A plus adds the wider layouts and a minus the narrower ones; a list stands as it is, even when
  // empty.
  expect((['md', 'md+', 'md-', ['sm', 'xl'], []] as const).map(breakpointsOf)).toEqual([
    ['md'],
    ['md', 'lg', 'xl'],
    ['sm', 'md'],
    ['sm', 'xl'],
    [],
  ])
})
