/*
 * Checks, without a player, how declared tracks become those that players see, how one is chosen
 * for a viewer, and how configurations merge. The choice is tested on one shared list, `sounds`,
 * so the expected numbers are positions in it and change when its order does.
 */
import { expect, test } from 'vitest'
import { mergeConfiguration } from './configuration'
import { declaredLanguageOf, keepDeclaredLanguages } from './languages'
import { findPreferred, toAudioTracks, toTextTracks, type DeclaredTrack } from './tracks'

const declare = (language: string, track: Partial<DeclaredTrack> = {}): DeclaredTrack => ({
  ...{ language, labels: [], roles: [], accessibility: [], codec: '', mimeType: '' },
  ...track,
})
/**
 * The number is joined to the scheme to look up a name: 1 gives "visuallyImpaired" and 2
 * "hardOfHearing".
 */
const purpose = (value: number) => [{ schemeIdUri: 'urn:tva:metadata:cs:AudioPurposeCS:2007', value }]

const sounds = toAudioTracks(
  [
    declare('fre', { roles: [{ value: 'alternate' }], accessibility: purpose(1) }),
    declare('fre', { roles: [{ value: 'main' }] }),
    declare('qaa', { roles: [{ value: 'dub' }] }),
    declare('eng', { accessibility: purpose(2) }),
  ],
  1,
)

test('the manifest decides how a language is written', () => {
  const manifest =
    '<AdaptationSet id="1" lang="fre" mimeType="audio/mp4"><Label lang="fr">VF</Label></AdaptationSet>'
  expect(keepDeclaredLanguages(manifest)).toBe(
    '<AdaptationSet id="1" lang="fre" declaredLang="fre" mimeType="audio/mp4"><Label lang="fr">VF</Label></AdaptationSet>',
  )
  expect(declaredLanguageOf({ lang: 'fr', declaredLang: 'fre' })).toBe('fre')
})

// Each wish narrows the tracks of the language only if some remain. "fr" matches 0 and 1, and with
// no accessibility asked for, the described track 0 drops out, leaving 1. "eng" matches only 3,
// which fits none of the wishes and is still chosen.
test.each([
  ['the plain sound of a language', 'fr', {}, 1],
  ['a description of the picture', 'fra', { accessibility: 'visuallyImpaired' }, 0],
  ['the language although no track has the wanted kind', 'eng', { kind: 'commentary', role: 'dub' }, 3],
  ['a private language', 'qaa', { accessibility: undefined }, 2],
  ['nothing in a language that is not there', 'ger', {}, -1],
])('a viewer gets %s', (_, language, preference, position) => {
  expect(findPreferred(sounds, language, preference)).toBe(position)
})

test('text tracks can be told apart by name, and keep their names', () => {
  const tracks = [
    declare('fre', { roles: [{ value: 'subtitle' }] }),
    declare('fre', { roles: [{ value: 'subtitle' }], accessibility: purpose(2) }),
    declare('fre', { roles: [{ value: 'caption' }], labels: ['Sourds et malentendants'] }),
    declare(''),
  ]
  // The second track would be "fre-subtitle" again, so counting starts at 2; a label goes before
  // language and roles, and a missing language becomes "und".
  expect(toTextTracks(tracks, 2)).toMatchObject([
    { name: 'fre-subtitle', kind: 'subtitles', active: false },
    { name: 'fre-subtitle-2', accessibility: ['hardOfHearing'] },
    { name: 'Sourds et malentendants', kind: 'captions', active: true },
    { name: 'und' },
  ])
})

test('a renewed licence takes the place of the old one in the configuration', () => {
  const drm = (sessionId: string) => ({ advanced: { 'com.widevine.alpha': { sessionIds: [sessionId] } } })
  const first = mergeConfiguration({}, { drm: drm('old'), preferredTextLanguage: 'fre', autostart: false })
  // The list of sessions is replaced, not extended, and `autostart` survives because the change
  // does not mention it. `toEqual` treats a key that is undefined like one that is absent.
  expect(mergeConfiguration(first, { drm: drm('new'), preferredTextLanguage: undefined })).toEqual({
    drm: drm('new'),
    autostart: false,
  })
})
