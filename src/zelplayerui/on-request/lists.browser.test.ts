/*
 * Drives the player in a real browser and checks its two card lists, the channel guide and the
 * video playlist, from the outside. A test starts a player, usually opens a list by keyboard, acts
 * on it, and then compares the heading, the spoken label of the active card and the events
 * recorded in `told`. Results that come with rendering or animation are awaited with `soon`; a
 * bare `expect` follows only where the state must already hold. The timer tests open the guide
 * first and then replace the clock.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { type ChannelData, type Playlist, PlaylistType, ServiceType, UserEvents, ZelPlayerUiEvents } from '..'
import { nextTick } from 'vue'
import { film, playFilm, press, type ShownPlayer, soon } from '../testing/player'

/**
 * Places count from 0 and numbers from 1, so `channels[20]` is "Canal 21". Only the channel at
 * place 1, "Canal 2", is without access.
 */
const channels: ChannelData[] = Array.from({ length: 30 }, (_, at) => ({
  id: `${at}`,
  name: `Canal ${at + 1}`,
  zappingNumber: at + 1,
  hasAccess: at !== 1,
  currentProgram: { id: `now-${at}`, title: `Maintenant ${at + 1}` },
  nextProgram: { id: `next-${at}`, title: `Ensuite ${at + 1}` },
}))
const playlist = (): Playlist => ({
  type: PlaylistType.SEASON,
  title: 'Saison 1',
  items: Array.from({ length: 8 }, (_, at) => ({
    content: { id: `${at}`, title: `Épisode ${at + 1}` },
    stream: { url: film },
  })),
})

/**
 * The first channel is the current one, so the guide opens at "1 - Canal 1".
 */
const playLive = async () => {
  const shown = await playFilm({ type: ServiceType.LIVE })
  shown.player.setChannelsData(channels)
  shown.player.setCurrentChannelData(channels[0]!)
  return shown
}

/** By keyboard, from the handle at the foot of the controls. */
async function open({ control }: ShownPlayer, handle: string) {
  // Focus is requested anew on every try, because a control that is not yet there or not yet
  // visible cannot take it.
  await soon(() => {
    control(handle).focus()
    expect(document.activeElement === control(handle)).toBe(true)
  })
  await userEvent.keyboard('{Enter}')
  // The list itself takes the focus when it opens. Without this wait the next key could still
  // reach the handle.
  await soon(() => expect(document.activeElement?.className).toContain('vzl__swiper'))
}
const chosen = (told: unknown[][]) =>
  told
    .filter(([name]) => name === UserEvents.CHANNEL_SELECTED)
    .map(([, value]) => (value as { channel: ChannelData }).channel.name)
const heading = (root: HTMLElement) => root.querySelector('.vzl .zelplayerui__zapping-number')?.textContent
/** What a screen reader says of the card that the keys are on. */
const spoken = (root: HTMLElement) => {
  // The focus stays on the list as a whole; the active card is only referred to by its id.
  const id = root.querySelector('.vzl__swiper')!.getAttribute('aria-activedescendant')!
  return document.getElementById(id)?.getAttribute('aria-label')
}

test('by keyboard alone another channel is found, also past the last one, and asked for', async () => {
  const shown = await playLive()
  const { root, told } = shown
  await open(shown, 'Ouvrir le guide des programmes')
  await soon(() => expect(heading(root)).toBe('1 - Canal 1'))
  await userEvent.keyboard('{ArrowRight}')
  expect(spoken(root)).toBe('Canal 2 Chaine non souscrite, Maintenant 2')
  // From place 1 two steps left lead to -1, which the endless row turns into place 29, "Canal 30".
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}')
  await soon(() => expect(heading(root)).toBe('30 - Canal 30'))
  await userEvent.keyboard('{Enter}')
  await soon(() => expect(chosen(told)).toEqual(['Canal 30']))

  // A page to the right from place 29 stops at the count, 30, which is place 0 again, however many
  // cards are in sight.
  shown.control('Chaines suivantes').click()
  await soon(() => expect(spoken(root)).toBe('Canal 1, Maintenant 1'))
  // The tab that is not selected switches the cards from the current programmes to the next ones.
  root.querySelector<HTMLElement>('[role=tab][aria-selected=false]')!.click()
  await soon(() => expect(spoken(root)).toBe('Canal 1, Ensuite 1'))

  shown.control('Fermer le guide des programmes').click()
  await soon(() => expect(root.querySelector('.vzl__swiper')).toBeNull())
  await soon(() => expect(document.activeElement === root).toBe(true))
})

test('an open guide that gets other, fewer channels goes on with them', async () => {
  const shown = await playLive()
  const { root, player } = shown
  // Place 20 will not exist among the four channels that come later, so the guide has to fall back
  // to the first card.
  player.setCurrentChannelData(channels[20]!)
  await open(shown, 'Ouvrir le guide des programmes')
  player.setChannelsData([])
  await soon(() => expect(root.querySelector('.vzl__swiper')).toBeNull())
  player.setChannelsData(channels.slice(0, 4))
  // The guide was not opened again: it must return by itself once there are channels.
  await soon(() => expect(spoken(root)).toBe('Canal 1, Maintenant 1'))
  // The channel without access is marked in the closed guide, too.
  expect(root.querySelectorAll('.vzl__preview .vzl__noAccess')).toHaveLength(1)
})

test('a number that is typed on the picture changes the channel a second later', async () => {
  const { root, told, player } = await playLive()
  const label = () => root.querySelector('.zelplayerui__zapping-number')?.textContent
  player.focusPlayer()
  // No number begins with 0, and none has four digits: the last one begins another.
  for (const digit of '01297') press(digit)
  await soon(() => expect(label()).toMatch(/^7/))
  // Here 0 is ignored, 129 is full after three digits, and 7 starts anew. The exact list also
  // proves that 129 chose nothing; it would have found "Canal 30", the nearest lower number.
  await soon(() => expect(chosen(told)).toEqual(['Canal 7']))
  await soon(() => expect(label()).toBeUndefined())
})

test('a number can be written into the heading; nonsense leaves what was there', async () => {
  const shown = await playLive()
  await open(shown, 'Ouvrir le guide des programmes')
  await soon(() => expect(heading(shown.root)).toBe('1 - Canal 1'))
  const field = shown.root.querySelector<HTMLElement>('.vzl .zelplayerui__zapping-number')!
  field.click()
  // The click selects the whole heading, so that what is typed next replaces it.
  await soon(() => expect(getSelection()?.toString()).toBe('1 - Canal 1'))
  await userEvent.keyboard('x{Enter}')
  // After the rejected "x" the old text is back and selected again, which lets "12" replace it
  // without another click.
  await soon(() => expect(getSelection()?.toString()).toBe('1 - Canal 1'))
  await userEvent.keyboard('12{Enter}')
  await soon(() => expect(chosen(shown.told)).toEqual(['Canal 12']))
  await soon(() => expect(spoken(shown.root)).toBe('Canal 12, Maintenant 12'))
})

test('the row runs on while the pointer is at its edge, and comes to rest at a card', async () => {
  const shown = await playLive()
  await open(shown, 'Ouvrir le guide des programmes')
  const edge = shown.root.querySelector('.vzl__hoverZone.right')!
  const places = () =>
    [...shown.root.querySelectorAll('.vzl__slide')].map((card) =>
      Math.round(card.getBoundingClientRect().left),
    )
  // The left edge of the first card before the run, where some card must lie again at the end.
  const rest = places()[0]!
  edge.dispatchEvent(new PointerEvent('pointerenter'))
  // The second card has passed the place of the first, so the row has moved on by more than one
  // card.
  await soon(() => expect(places()[1]).toBeLessThan(rest))
  edge.dispatchEvent(new PointerEvent('pointerleave'))
  // Which card stops there depends on the timing, so any will do; one pixel is allowed for
  // rounding.
  await soon(() => expect(places().some((left) => Math.abs(left - rest) <= 1)).toBe(true))
})

test('another video of the playlist plays when it is chosen, and the one that plays goes on', async () => {
  const shown = await playFilm()
  const { root, told, player, control } = shown
  const list = playlist()
  player.setPlaylist(list)
  player.loadPlaylist(2)
  await open(shown, 'Ouvrir la liste de vidéos')
  const picked = () => told.filter(([name]) => name === UserEvents.PLAYLIST_ITEM_SELECTED).length
  // The list opens at place 2, the video that plays. Choosing it closes no deal with the host:
  // `PLAYLIST_ITEM_SELECTED` must not be emitted.
  await userEvent.keyboard('{Enter}')
  await soon(() => expect(spoken(root)).toBe('Épisode 3'))
  expect(picked()).toBe(0)

  // The key is held for nine presses and then let go. From place 2 that would lead to 11, but this
  // row has an end and stops at place 7.
  await userEvent.keyboard('{ArrowRight>9/}')
  expect(spoken(root)).toBe('Épisode 8')
  expect(control('Vidéos suivantes')).toHaveProperty('disabled', true)
  await userEvent.keyboard(' ')
  // Ids count from 0, so "Épisode 8" has the id "7".
  await soon(() => expect(player.getContentData()?.id).toBe('7'))
  expect(picked()).toBe(1)
  expect(player.getNextPlaylistIndex()).toBeNull()
})

test('subtitles stand between the back button and an open list, in a small player, too', async () => {
  const shown = await playFilm({ width: 560, enableBackForBreakpoints: 'sm+' })
  const { root, player, video } = shown
  root.parentElement!.style.height = '340px'
  player.setPlaylist(playlist())
  player.enableText(true)
  // Slow enough to measure the subtitle before it is gone.
  video.playbackRate = 0.1
  player.seek(8.6)
  await open(shown, 'Ouvrir la liste de vidéos')
  const place = (name: string) => root.querySelector(name)!.getBoundingClientRect()
  // The list slides up, so all places are measured again on every try until they fit together.
  await soon(() => {
    // The list has come all the way up.
    expect(place('section.vzl').bottom).toBe(root.getBoundingClientRect().bottom)
    const line = place('.zelplayerui__captions span')
    // Coordinates grow downwards: the subtitle must end above the list and begin below the top of
    // the back button.
    expect(line.bottom).toBeLessThan(place('.vzl__playlist').top)
    expect(line.top).toBeGreaterThan(place('.zelplayerui__header-previous').top)
  })
})

test('the guide goes by itself after a while, but not from under the hands of a keyboard user', async () => {
  const shown = await playLive()
  const closings = () => shown.told.filter(([name]) => name === ZelPlayerUiEvents.VZL_HIDE).length
  await open(shown, 'Ouvrir le guide des programmes')
  // Only these two functions are replaced, so animation frames run on and the row can still move.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Registered at once, so that the real timers come back even when an expectation fails.
  onTestFinished(() => void vi.useRealTimers())
  await userEvent.keyboard('{ArrowRight}')
  await soon(() => expect(heading(shown.root)).toBe('2 - Canal 2'))
  vi.advanceTimersByTime(20_000)
  expect(closings()).toBe(0)

  shown.control('Fermer le guide des programmes').click()
  await soon(() => expect(shown.root.querySelector('.vzl__swiper')).toBeNull())
  // A freshly opened guide in which no arrow key is pressed, so this time it may close by itself.
  await open(shown, 'Ouvrir le guide des programmes')
  vi.advanceTimersByTime(14_000)
  // The one closing is the click above. The guide is still open after 14 seconds and closes by the
  // fifteenth, which makes two.
  expect(closings()).toBe(1)
  vi.advanceTimersByTime(1000)
  expect(closings()).toBe(2)
})

test.each([
  ['leaves it', '{Tab}'],
  ['ends it with a number that no channel can have', '1234{Enter}'],
])('the guide waits for the number that the user writes, until he %s', async (_, keys) => {
  const shown = await playLive()
  const isOpen = () => shown.root.querySelector('.vzl__swiper') !== null
  await open(shown, 'Ouvrir le guide des programmes')
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  shown.root.querySelector<HTMLElement>('.vzl .zelplayerui__zapping-number')!.click()
  await soon(() => expect(getSelection()?.toString()).toBe('1 - Canal 1'))
  vi.advanceTimersByTime(20_000)
  // Gives Vue the chance to render a closing; otherwise a guide that had wrongly closed could
  // still be found in the page.
  await nextTick()
  expect(isOpen()).toBe(true)
  await userEvent.keyboard(keys)
  // The waiting time starts only when the writing ends, so a full 15 seconds are needed from here,
  // in spite of the 20 before.
  vi.advanceTimersByTime(15_000)
  await soon(() => expect(isOpen()).toBe(false))
})
