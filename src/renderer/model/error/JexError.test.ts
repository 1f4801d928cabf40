/*
 * Checks what callers and logs can rely on in the error classes: the default kind, the shared
 * details object, and a JSON form free of credentials. The tests build errors directly, then read
 * them back as fields or through `JSON.stringify`, which calls `toJSON`.
 */
import { expect, test } from 'vitest'
import { DownloadError, DownloadErrorType } from './DownloadError'
import { JexError } from './JexError'
import { VodError } from './VodError'

test('an error without a kind is internal, and shares its details with who raised it', () => {
  const details = { message: 'no answer', httpStatus: 500 }
  const error = new JexError('', details)
  expect(error).toMatchObject({ type: 'INTERNAL', message: 'no answer' })
  // `toBe` compares identity: the constructor keeps the caller's object without copying it, so a
  // later change to it shows in the error too.
  expect(error.details).toBe(details)
  // Without a message, `Error` falls back to the empty text of its prototype, so readers get a
  // string, not undefined.
  expect(new JexError(undefined, {}).message).toBe('')
})

test('as JSON it has its kind and its details', () => {
  const error = new DownloadError({
    message: 'No folder selected',
    code: DownloadErrorType.DOWNLOAD_NO_DEFAULT_FOLDER,
  })
  expect(JSON.stringify(error)).toBe(
    '{"type":"DOWNLOAD","details":{"message":"No folder selected","code":118}}',
  )
})

test('as JSON it has no headers and no tokens, wherever a failed request sits in it', () => {
  const request = { url: 'https://api/videos', headers: { tv_token: 'Bearer s3cret' } }
  // The message and stack of an `Error` are not enumerable, so its JSON holds just the fields
  // assigned here.
  const failure = Object.assign(new Error('Request failed'), {
    status: 403,
    request,
    config: request,
    response: {
      status: 403,
      headers: { 'set-cookie': 's3cret' },
      data: { code: 2308, token: 's3cret' },
      bytes: new TextEncoder().encode('s3cret'),
    },
  })
  const json = JSON.stringify(new VodError({ message: 'refused', code: 2308, response: failure }))
  expect(json).not.toMatch(/s3cret|tv_token|115,51/)
  expect(JSON.parse(json)).toMatchObject({
    type: 'VYK',
    details: {
      code: 2308,
      response: { request: { url: 'https://api/videos' }, response: { data: { code: 2308 } } },
    },
  })
})
