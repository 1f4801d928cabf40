import { expect, test } from 'vitest'
import { convertToBytes } from './convert'
import { formatDuration } from './duration'
import { titleOrder, useLocale } from './locale'
import { escapeMarkup } from './markup'
import { getFilterLabel, isEmptyStr, removeSpecialCharacters } from './string'
import { addBaseUrl } from './url'

test.each([
  [0, '0 Ko'],
  [99_999, '97,7 Ko'],
  [100_000, '0,1 Mo'],
  [1_048_576, '1 Mo'],
  [1_073_741_824, '1 Go'],
  [1_610_612_736, '1,5 Go'],
])('%d bytes are %s', (bytes, text) => {
  expect(convertToBytes(bytes)).toBe(text)
})

test.each([
  [undefined, '97,7 Ko', 'Öland Zorn'],
  ['en-GB', '97.7 Ko', 'Öland Zorn'],
  ['sv-SE', '97,7 Ko', 'Zorn Öland'],
])('the locale %s writes %s and orders %s', (locale, size, titles) => {
  useLocale(locale)
  expect([convertToBytes(99_999), ['Zorn', 'Öland'].sort(titleOrder.compare).join(' ')]).toEqual([
    size,
    titles,
  ])
  useLocale()
})

test.each([
  [undefined, ''],
  [5, '05 min'],
  [45, '45 min'],
  [65, '1h05 min'],
  [120, '2h'],
])('%s minutes are "%s"', (minutes, text) => {
  expect(formatDuration(minutes)).toBe(text)
})

test.each([
  ['https://img.example', undefined, 'https://img.example/'],
  ['/public/image.png', 'https://img.example/covers/', 'https://img.example/covers/public/image.png'],
  ['./image.png', 'https://img.example', 'https://img.example/image.png'],
  ['HTTPS://IMG.example:443/a/../b c', undefined, 'https://img.example/b%20c'],
  ['https://img.EXAMPLE:443/a//b.png', undefined, 'https://img.example/a//b.png'],
  ['https://img.example/a/../b.png', undefined, 'https://img.example/b.png'],
  ['https://img:example/b.png', undefined, undefined],
  ['image.png', undefined, undefined],
  ['image.png', 'covers', undefined],
])('the address %s with the base %s is %s', (address, base, whole) => {
  expect(addBaseUrl(address, base)).toBe(whole)
})

test('accents go, everything else stays', () => {
  expect(removeSpecialCharacters('Ça, un œuf à Noël ?')).toBe('Ca, un œuf a Noel ?')
})

test('only an absent text and one without characters are empty', () => {
  expect([undefined, null, '', ' '].map(isEmptyStr)).toEqual([true, true, true, false])
})

test('filters that keep everything have no label', () => {
  expect((['rent', 'sell', 'digital_copy', 'all', 'season'] as const).map(getFilterLabel)).toEqual([
    'Location',
    'Achat',
    'Copie numérique',
    '',
    '',
  ])
})

test('a title can neither open a tag nor leave an attribute', () => {
  expect(escapeMarkup(`"Tom & Lou's" <img src=x onerror=alert(1)>`)).toBe(
    '&quot;Tom &amp; Lou&#39;s&quot; &lt;img src=x onerror=alert(1)&gt;',
  )
})
