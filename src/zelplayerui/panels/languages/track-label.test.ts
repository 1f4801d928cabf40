/*
 * Checks the French name that the lists give to a track, from its language code, name, kind and
 * media type.
 */
import { expect, test } from 'vitest'
import type { TrackInfo } from '../../types'
import { getLanguage } from './track-label'

const track = (given: Partial<TrackInfo>): TrackInfo => ({
  mediaType: 'audio',
  index: 0,
  id: '0',
  lang: '',
  kind: 'main',
  selected: false,
  ...given,
})

// Several rows fix the order of the rules: a missing language wins over a name, and a name over
// the code 'qaa'. Special codes are compared exactly, so 'QAA' is unknown, while ordinary codes
// such as 'GER' may be in capitals.
test.each<[given: Partial<TrackInfo>, label: string]>([
  [{ lang: 'fre' }, 'Français'],
  [{ lang: 'fra' }, 'Français'],
  [{ lang: 'GER' }, 'Allemand'],
  [{ lang: 'en' }, 'Anglais'],
  [{ lang: 'tgl' }, 'Filipino'],
  [{ lang: 'en-US' }, 'Langue indéterminée'],
  [{ lang: 'und' }, 'Langue indéterminée'],
  [{ lang: 'xx' }, 'Langue indéterminée'],
  [{ lang: '' }, 'Langue indéterminée'],
  [{ lang: '', name: 'Commentaire' }, 'Langue indéterminée'],
  [{ lang: 'qaa', name: 'commentaire' }, 'Commentaire'],
  [{ lang: 'qaa' }, 'Version originale'],
  [{ lang: 'QAA' }, 'Langue indéterminée'],
  [{ lang: 'qad' }, 'Audio-description en français'],
  [{ lang: 'qaa', kind: 'main-desc' }, 'Audio-description en français'],
  [{ lang: 'fre', mediaType: 'text', kind: 'captions' }, 'Malentendants'],
  [{ lang: 'qad', mediaType: 'text', kind: 'subtitles' }, 'Langue indéterminée'],
])('the language of %j is called "%s"', (given, label) => {
  expect(getLanguage(track(given))).toBe(label)
})
