import { expect, test, vi } from 'vitest'
import { http } from './HttpClient'

test('a request that has taken too long fails as one without an answer, which can still come', async () => {
  let answer: (response: Response) => void = () => undefined
  vi.stubGlobal('fetch', () => new Promise((resolve) => (answer = resolve)))
  const onLate = vi.fn()
  const failure = http.send({ url: 'https://platform/', timeLimit: 10, onLate })
  await expect(failure).rejects.toMatchObject({ message: 'Network Error', response: undefined })
  answer(Response.json({ sessionId: 'PS1' }))
  await expect.poll(() => onLate.mock.calls[0]?.[0]).toMatchObject({ data: { sessionId: 'PS1' } })
})

test('a request that nobody answers ends, whether or not its sender has thought of that', async () => {
  vi.stubGlobal('fetch', () => new Promise(() => undefined))
  const timeout = vi.spyOn(AbortSignal, 'timeout')
  timeout.mockReturnValue(AbortSignal.abort(new DOMException('', 'TimeoutError')))
  await expect(http.send({ url: 'https://platform/' })).rejects.toMatchObject({ message: 'Network Error' })
  timeout.mockRestore()
})

test('an answer that is taken for a failure can still be given back', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ sessionId: 'PS1' }))
  const maintenance = new Error('maintenance')
  const stop = http.intercept({
    onResponse() {
      throw maintenance
    },
    onFailure: (failure) => failure,
  })
  const onLate = vi.fn()
  await expect(http.send({ url: 'https://platform/', onLate })).rejects.toBe(maintenance)
  expect(onLate.mock.calls[0]?.[0]).toMatchObject({ data: { sessionId: 'PS1' } })
  stop()
})

test('a manifest in UTF-16 is read as the text that it is', async () => {
  const text = '<MPD id="é"/>'
  vi.stubGlobal('fetch', async () => new Response(Buffer.from(`\uFEFF${text}`, 'utf16le')))
  expect((await http.send({ url: '/film.mpd', responseType: 'text' })).data).toBe(text)
})
