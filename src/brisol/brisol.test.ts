/*
 * Checks the package through its index: names of countries, durations, names for statistics, and
 * streams made for a player. The stream tests first hand `useOperator` what they need. It merges
 * this into one object shared by the whole file, and nothing resets it, so values given by one
 * test are still there in the next.
 */
import { afterEach, expect, test, vi } from 'vitest'
import {
  alpha3CodeToCountry,
  convertToTimeCode,
  createStream,
  getStatsId,
  getTerminalId,
  timeToIso,
  timeToText,
  updateRequestHeaders,
  useOperator,
  type StreamInformation,
} from '.'

afterEach(() => vi.unstubAllGlobals())

// Codes are looked up in capitals, but an unknown one comes back in the case it was given.
test.each([
  ['FRA', 'France'],
  ['fra', 'France'],
  ['GBR', 'Royaume-Uni'],
  ['COD', 'République démocratique du Congo'],
  ['mhl', 'Îles Marshall (pays)'],
  ['xYz', 'xYz'],
  ['', ''],
])('the country "%s" is "%s"', (code, name) => {
  expect(alpha3CodeToCountry(code)).toBe(name)
})

// Fractions are cut off, not rounded: 59.9 gives 59. At 3605 the zero minutes stay in the time
// code and the ISO form, but drop out of the text.
test.each([
  [0, '0:00', 'P0H0M0S', ''],
  [59.9, '0:59', 'P0H0M59S', '59 secondes'],
  [61, '1:01', 'P0H1M1S', '1 minute 1 seconde'],
  [3605, '1:00:05', 'P1H0M5S', '1 heure 5 secondes'],
  [7200, '2:00:00', 'P2H0M0S', '2 heures'],
])('%d seconds are %s', (seconds, code, iso, text) => {
  expect([convertToTimeCode(seconds), timeToIso(seconds), timeToText(seconds)]).toEqual([code, iso, text])
})

test('what is no time starts at 0', () => {
  // NaN takes the early return with hours; -5 is raised to 0 first and gets the short form.
  expect([NaN, -5].map(convertToTimeCode)).toEqual(['0:00:00', '0:00'])
})

test('statistics name system and browser', () => {
  const userAgent =
    'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 Safari/537.36'
  vi.stubGlobal('navigator', { userAgent })
  expect(getTerminalId()).toBe('Windows10-x64-Blink-140.0.0.0')
  expect(getStatsId('P')).toBe('P_Blink_140.0.0.0_Windows10')
})

const protectionData = [
  { keySystem: 'com.widevine.alpha', laUrl: 'https://licence.example/w' },
  { keySystem: 'org.w3.clearkey', laUrl: 'https://licence.example/c' },
]

test('a film starts where it was left, over a secure address', () => {
  useOperator({
    WidevineProductionCertificate: new Uint8Array([1]),
    WidevineStagingCertificate: new Uint8Array([2]),
  })
  // The timecode is in milliseconds, the start in seconds: 61000 becomes 61. Only the scheme at
  // the very start turns into https; the "http:" in the query has to survive.
  const film: StreamInformation = {
    type: 'vod',
    url: 'http://a.example/?from=http:',
    timecode: '61000',
    protectionData,
  }
  const entry = { httpRequestHeaders: { tv_token: 'Bearer T' }, withCredentials: true }
  // "AQ==" is the single byte 1 in Base64, which shows that "prodc" takes the production
  // certificate. The other key system gets none.
  expect(createStream(film, { tvToken: 'T', platform: 'prodc' })).toEqual({
    url: 'https://a.example/?from=http:',
    startTime: 61,
    protData: {
      'com.widevine.alpha': { ...entry, serverURL: 'https://licence.example/w', serverCertificate: 'AQ==' },
      'org.w3.clearkey': { ...entry, serverURL: 'https://licence.example/c' },
    },
  })
  expect(() => createStream({ type: 'vod', url: 'https://a.example/' }, {})).toThrow('no protection data')
})

test('with the sign-on cookie everything goes through the reverse proxy', () => {
  useOperator({
    cookieDomain: 'operator.example',
    proxyMappings: [
      ['https://tv.example/', 'https://proxy.example/tv/'],
      ['https://licence.example/', 'https://proxy.example/licence/'],
    ],
  })
  // `streamURL` wins over `url`, hence the expected path ends in "a". No mapping begins the
  // advertising address, so it stays as it is.
  const show: StreamInformation = {
    ...{ type: 'catchup', streamURL: 'https://tv.example/a', url: 'https://tv.example/b' },
    ...{ protectionDatas: protectionData.slice(1), advertisingURL: 'https://ads.example/' },
  }
  // With the cookie, the token travels as "X-Tv-Token" instead of "tv_token".
  const headers = { 'X-Set-Cookie': 'quorix=Q; domain=operator.example; path=/;', 'X-Tv-Token': 'Bearer T' }
  expect(createStream(show, { quorixCookie: 'Q', tvToken: 'T' })).toEqual({
    url: 'https://proxy.example/tv/a',
    adsUrl: 'https://ads.example/',
    protData: {
      'org.w3.clearkey': {
        serverURL: 'https://proxy.example/licence/c',
        httpRequestHeaders: headers,
        withCredentials: true,
      },
    },
  })
  // Without cookie, token or given headers the result is undefined, not an empty object.
  expect(updateRequestHeaders({})).toBeUndefined()
})
