/*
 * Checks two translations without a browser: engine tracks into the player's track list, and a
 * stream's protection data into engine settings. The engine is a plain object that has just the
 * two lists `tracksOf` reads.
 */
import { expect, test } from 'vitest'
import type { MediaEngine } from '@/lib/media-engine'
import { MediaType } from '../enumerations'
import { drmConfiguration } from './protection'
import { tracksOf } from './tracks'

// Each row gives type, roles, accessibility marks and the expected kind. The second has two marks
// that match, and the one further down the table of kinds wins: `main-desc`, not `translation`.
// The third has none and keeps the declared kind.
test.each([
  [MediaType.Audio, ['main'], [], 'main'],
  [MediaType.Audio, ['dub'], ['visuallyImpaired'], 'main-desc'],
  [MediaType.Audio, [], [], 'as declared'],
  [MediaType.Text, ['subtitle', 'caption'], [], 'captions'],
  [MediaType.Text, ['alternate'], [], 'subtitles'],
] as const)(
  'the %s track with roles %j and marks %j is of the kind "%s"',
  (type, roles, accessibility, kind) => {
    const track = {
      id: 0,
      name: '',
      language: 'fre',
      kind: 'as declared',
      roles,
      accessibility,
      active: true,
    }
    const engine = {
      audioTracks: [track],
      textTracks: [{ ...track, name: 'fre-1' }],
    } as unknown as MediaEngine
    // An audio track may go by its number as text, whereas a text track goes by its name.
    const id = type === MediaType.Audio ? '0' : 'fre-1'
    expect(tracksOf(engine, type)).toEqual([
      { mediaType: type, index: 0, id, lang: 'fre', kind, selected: true },
    ])
  },
)

test('a downloaded film plays from its stored licence', () => {
  const stored = { sessionType: 'persistent-license', sessionId: 'S1', videoRobustness: 'SW_SECURE_DECODE' }
  expect(drmConfiguration({ 'com.widevine.alpha': stored })).toEqual({
    servers: { 'com.widevine.alpha': '' },
    advanced: {
      'com.widevine.alpha': {
        persistentStateRequired: true,
        sessionIds: ['S1'],
        videoRobustness: 'SW_SECURE_DECODE',
      },
    },
  })
})

test('a preferred key system is asked for, and its certificate arrives as bytes', () => {
  const drm = drmConfiguration({
    'com.widevine.alpha': { serverURL: 'https://licence', serverCertificate: 'AQI=', priority: 0 },
    'com.microsoft.playready': { priority: -1 },
  })
  // Priority 0 is enough to be preferred, and -1 is not.
  expect(drm.drmAgentType).toBe('widevine')
  expect(drm.advanced).toEqual({ 'com.widevine.alpha': { serverCertificate: new Uint8Array([1, 2]) } })
})
