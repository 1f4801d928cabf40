/*
 * Checks four small helpers by plain input and output: the filling of error messages, the marking
 * of characters an id may not have, the merging of user settings with defaults, and the making of
 * identifiers. They share no state but `appSettings`.
 */
import { resolve, sep } from 'node:path'
import { expect, test } from 'vitest'
import { appSettings } from './appSettings'
import { SnowflakeId } from './SnowflakeId'
import { getError, getInvalidDiff, translationErrors } from './translation'

/**
 * The first name occurs twice, to show that values go by name and not by position.
 */
const entry = { code: 7, message: '%a% and %b%, %a%' }

// A single value fills all the places, and a list only as many names as it has values. The `$&`
// has to come out as it is, although `String.replace` would put the matched text in its place.
test.each<[string, Parameters<typeof getError>, object]>([
  ['no value', [entry], { code: 7, msg: ' and , ' }],
  ['one value', [entry, 'x'], { code: 7, msg: 'x and x, x', keys: [{ a: 'x' }, { b: 'x' }, { a: 'x' }] }],
  ['several values', [entry, 1, 2], { code: 7, msg: '1 and 2, 1', keys: [{ a: 1 }, { b: 2 }] }],
  ['a list that is too short', [entry, [1]], { code: 7, msg: '1 and %b%, 1', keys: [{ a: 1 }] }],
  ['a record', [entry, { b: '$&' }], { code: 7, msg: '%a% and $&, %a%', keys: [{ b: '$&' }] }],
  ['an unknown entry', [undefined, 'x'], { code: -1, msg: 'Internal Error' }],
  [
    'a real entry',
    [translationErrors.manifests.NOT_FOUND, 'abc'],
    { code: 100, msg: "Manifest with id='abc' not found.", keys: [{ manifestId: 'abc' }] },
  ],
])('a message filled with %s', (_, [message, ...values], expected) => {
  expect(getError(message, ...values)).toEqual(expected)
})

// Each character that is not allowed gets its own brackets. Those beyond the fiftieth are marked
// too, so 52 letters end in two marked ones.
test.each([
  ['a/b', 'a[/]b'],
  ['12_34 é', '12_34 é'],
  ['.+a', '[.][+]a'],
  ['a'.repeat(52), `${'a'.repeat(50)}[a][a]`],
])('the id %s is shown as %s', (id, shown) => {
  expect(getInvalidDiff(id, appSettings.getSettings().customManifestIdFolderRegex, '[', ']')).toBe(shown)
})

test('settings of the user replace defaults only where they say something', () => {
  // The 0 leaves the default of 5 in place, while false is a real choice and is kept. `times` is
  // merged key by key, so the timeout it doesn't mention stays at 5000.
  appSettings.load({
    appDir: '/data/harbex',
    MAX_ERRORS_DOWNLOAD_RETRY: 0,
    numberOfManifestsInParallel: 3,
    useHeadRequests: false,
    noCache: false,
    times: { RETRY_TIMEOUT: 10 },
  })
  expect(appSettings.getSettings()).toMatchObject({
    MAX_ERRORS_DOWNLOAD_RETRY: 5,
    numberOfManifestsInParallel: 3,
    useHeadRequests: false,
    noCache: false,
    times: { DOWNLOAD_TIMEOUT: 5000, RETRY_TIMEOUT: 10 },
    settingsFolder: resolve('/data/harbex/settings') + sep,
    downloadsFolderPath: resolve('/data/harbex/public/movies') + sep,
  })
})

test('identifiers grow and never repeat, however many are asked for at once', () => {
  const ids = Array.from({ length: 10_000 }, () => BigInt(SnowflakeId.getUUID()))
  expect(ids.every((id, i) => i === 0 || id > (ids[i - 1] ?? id))).toBe(true)
  // Above the lowest 22 bits is the time in milliseconds. A precision of -4 allows a difference of
  // less than 5000 ms.
  expect(Number((ids[0] ?? 0n) >> 22n)).toBeCloseTo(Date.now(), -4)
})
