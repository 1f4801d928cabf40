/*
 * Checks the texts, picture and times that cards show of a programme, including programmes of
 * which little is known. The functions are pure and get the current time as an argument, so no
 * clock is replaced.
 */
import { expect, test } from 'vitest'
import { broadcastShare, coverOf, detailOf, minutesUntil, timeOfDay, titleOf } from './programme'

// Without a length the share jumps from 0 to 100: at the start nothing has elapsed, and a second
// later the division gives Infinity, which is capped.
test.each([
  ['has not begun', 100, 50, 90, 0],
  ['is half over', 100, 50, 125, 50],
  ['ended long ago', 100, 50, 1000, 100],
  ['has no length and begins', 100, 0, 100, 0],
  ['has no length and began', 100, 0, 101, 100],
  ['has no known start', undefined, 50, 1000, 0],
])('a programme that %s', (_, diffusionDate, duration, now, share) => {
  // Programmes are dated in seconds, `now` in milliseconds.
  expect(broadcastShare({ diffusionDate, duration } as never, 1000 * now)).toBe(share)
})

test('the hour of a programme has as many digits as it needs', () => {
  // Built from local parts, so the result is the same in every time zone.
  expect(timeOfDay(new Date(2026, 1, 1, 9, 5).getTime())).toBe('9:05')
  expect(timeOfDay(new Date(2026, 1, 1, 0, 15).getTime())).toBe('0:15')
})

const channel = { id: '1', name: 'Rivage', logos: { default: 'logo.svg' } }
const episode = { title: 'Le silo', season: { number: 2, serieTitle: 'Morgast' }, episodeNumber: 4 }

test.each([
  ['an episode on air', episode, false, 'Morgast', 'S02E04 - Le silo'],
  ['an episode to come', episode, true, 'Morgast - S02E04', 'S02E04 - Le silo'],
  ['a film', { title: 'Dunes', genre: ['Aventure', 'Drame'] }, true, 'Dunes', 'Aventure'],
  ['a programme without a title', { genre: 'Sport' }, false, 'Rivage', 'Sport'],
  ['nothing that is known', undefined, false, '', ''],
])('the card of a channel names %s', (_, programme, withEpisode, title, detail) => {
  expect([titleOf(channel, programme, withEpisode), detailOf(programme)]).toEqual([title, detail])
})

test('a card shows the channel when the programme has no wide picture', () => {
  expect(coverOf(channel, { covers: [{ format: 'COVER', url: 'tall.jpg' }] })).toBe('logo.svg')
  expect(coverOf(channel, { covers: [{ format: 'RATIO_16_9', url: 'wide.jpg' }] })).toBe('wide.jpg')
})

// Half a minute rounds up to 1, a third rounds down to 0, and a past start never gives a negative
// number.
test.each([
  [30, 1],
  [20, 0],
  [-600, 0],
])('a programme that begins in %i seconds is %i minutes away', (seconds, minutes) => {
  expect(minutesUntil({ diffusionDate: 1000 + seconds }, 1_000_000)).toBe(minutes)
})
