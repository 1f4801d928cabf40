import { expect, test, vi } from 'vitest'
import { HttpFailure } from '@/renderer/business/http/HttpFailure'
import { Events } from '@/renderer/events'
import { subscribe } from '@/renderer/utils/subscriptions'
import { toPlatformError } from './platform-errors'

const refused = (status: number, data: unknown) =>
  toPlatformError(new HttpFailure('', 'https://platform', { url: '', status, headers: {}, data }))

test('a code that comes as a text is none of the known ones, and is no markup where it is shown', () => {
  const shown = vi.fn()
  const unsubscribe = subscribe(Events.ERROR, ({ msg }) => shown(msg))
  refused(503, { code: '<img src=x>' })
  refused(503, 'no JSON at all')
  unsubscribe()
  expect(shown.mock.calls).toEqual([
    [expect.stringMatching(/relancer.*\( code : &lt;img src=x&gt; \)$/)],
    [expect.not.stringContaining('code')],
  ])

  vi.stubGlobal('window', {})
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  expect(refused(401, { code: '42' })).toMatchObject({ type: 'AUTHENTICATION', details: { code: 3 } })
  expect(refused(401, { code: 42 })).toMatchObject({ type: 'TVINIT', details: { code: 42 } })
})
