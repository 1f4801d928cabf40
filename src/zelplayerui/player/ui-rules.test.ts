/*
 * Checks the display rules as a table: each row starts from an ordinary playing film, changes a
 * few surroundings and flags, and names the answers it expects. The rules are plain getters, so no
 * component has to be drawn.
 */
import { expect, test } from 'vitest'
import { PlayerState } from '../enumerations'
import { type Surroundings, UiRules } from './ui-rules'
import type { UiStore } from './UiStore'

/**
 * Nothing here hides or forces a part of the interface, so a row's outcome comes from its own
 * changes and the defaults of the store.
 */
const film: Surroundings = {
  isSmall: false,
  isLive: false,
  isOnDemandLight: false,
  isCasting: false,
  isMessageBoxDisplayed: false,
  isPlayingAds: false,
  playerState: PlayerState.PLAYING,
}

/**
 * `around` replaces entries of `film`, `flags` sets fields of the store, and `shown` lists the
 * getters to read.
 */
type Case = [when: string, around: Partial<Surroundings>, flags: Partial<UiStore>, shown: Partial<UiRules>]
const out = { showFullControlBar: true }
test.each<Case>([
  ['nobody is using it', {}, { canShowControlBar: false }, { showControlBar: false, showHeader: false }],
  [
    'it is in use',
    {},
    out,
    { showControlBar: true, showHeader: true, showToolbar: true, showProgressBar: true },
  ],
  [
    'a panel is open',
    {},
    { showInfoPanel: true },
    { showControlBar: true, showHeader: true, showFullInfo: false },
  ],
  [
    'a panel covers a small player',
    { isSmall: true },
    { ...out, showInfoPanel: true },
    { showFullscreenPanel: true, showControlBar: false, showHeader: false },
  ],
  [
    'a message lies over an open panel',
    { isMessageBoxDisplayed: true },
    { showInfoPanel: true },
    { showControlBar: false },
  ],
  [
    'only the volume changes',
    {},
    { ...out, showOnlyVolume: true },
    { showControlBar: true, showHeader: false, showProgressBar: false, controlBarTransition: '' },
  ],
  [
    'the user seeks while the film waits for data',
    { playerState: PlayerState.BUFFERING },
    { isSeeking: true },
    { showProgressBar: true, showInfoBannerTitle: false, showBuffering: false },
  ],
  [
    'the browser refused to start',
    { playerState: PlayerState.BUFFERING },
    { canPlay: false },
    { showPlaceholderPlay: true, showControlBar: false, showBuffering: false, controlBarTransition: '' },
  ],
  [
    'another screen shows the film',
    { isCasting: true },
    { canShowControlBar: false },
    { showControlBar: true, showToolbar: true, canShowVideo: false },
  ],
  ['an advertisement plays', { isPlayingAds: true }, out, { showProgressBar: false, displayTapZone: false }],
])('what shows when %s', (_, around, flags, shown) => {
  // The flags are assigned after construction, over the store's defaults. The getters of `UiRules`
  // have no setter, so assigning to one of them would throw.
  const rules = Object.assign(new UiRules({ ...film, ...around }), flags)
  // Only the getters that a row names are read; the row says nothing about the others.
  const seen = Object.keys(shown).map((name) => [name, rules[name as keyof UiRules]])
  expect(Object.fromEntries(seen)).toEqual(shown)
})
