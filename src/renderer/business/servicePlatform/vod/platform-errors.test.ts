/*
 * Checks how failed answers of the platform become errors, once through the whole HTTP client with
 * a stubbed `fetch` and once by calling `toPlatformError` directly.
 */
import { expect, test, vi } from 'vitest'
import { http } from '@/renderer/business/http/HttpClient'
import { HttpFailure } from '@/renderer/business/http/HttpFailure'
import { Events } from '@/renderer/events'
import { subscribe } from '@/renderer/utils/subscriptions'
import { toPlatformError } from './platform-errors'
import { VodErrorHandler } from './VodErrorHandler'

const refused = (status: number, data: unknown) =>
  toPlatformError(new HttpFailure('', 'https://platform', { url: '', status, headers: {}, data }))

test('a refusal of what the user asked for is shown with its code, which is no markup', async () => {
  new VodErrorHandler({ URL: 'https://platform' })
  const shown = vi.fn()
  const unsubscribe = subscribe(Events.ERROR, ({ msg }) => shown(msg))
  for (const body of ['{"code":"<img src=x>"}', 'no JSON at all']) {
    vi.stubGlobal('fetch', async () => new Response(body, { status: 503 }))
    // Two bodies, each sent with and without `isAskedFor`, make four rejections but only two
    // messages: a request the user did not ask for fails silently.
    for (const isAskedFor of [true, false])
      await expect(http.send({ url: 'https://platform/about', isAskedFor })).rejects.toThrow()
  }
  unsubscribe()
  expect(shown.mock.calls).toEqual([
    [expect.stringMatching(/relancer.*\( code : &lt;img src=x&gt; \)$/)],
    [expect.not.stringContaining('code')],
  ])
})

// The keys of the 401 row are texts at run time, so '42' would find `tokenExpired` but for the
// check on `typeof`; it falls to `other`, which gives code 3.
test('a code that comes as a text is none of the known ones', () => {
  vi.stubGlobal('window', {})
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  expect(refused(401, { code: '42' })).toMatchObject({ type: 'AUTHENTICATION', details: { code: 3 } })
  expect(refused(401, { code: 42 })).toMatchObject({ type: 'TVINIT', details: { code: 42 } })
})
