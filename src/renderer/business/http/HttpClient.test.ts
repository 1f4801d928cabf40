/*
 * Checks how the client tells silence from slowness, what becomes of answers it does not give to
 * its caller, and how it decodes text. Each test puts its own stub in place of the global `fetch`.
 */
import { expect, test, vi } from 'vitest'
import { http } from './HttpClient'

test('a request that has taken too long fails as one without an answer, which can still come', async () => {
  let answer: (response: Response) => void = () => undefined
  vi.stubGlobal('fetch', () => new Promise((resolve) => (answer = resolve)))
  const onLate = vi.fn()
  const failure = http.send({ url: 'https://platform/', timeLimit: 10, onLate })
  await expect(failure).rejects.toMatchObject({ message: 'Network Error', response: undefined })
  // The request has failed by now, but with `onLate` it was not cancelled, so this answer still
  // reaches the callback.
  answer(Response.json({ sessionId: 'PS1' }))
  await expect.poll(() => onLate.mock.calls[0]?.[0]).toMatchObject({ data: { sessionId: 'PS1' } })
})

test('only silence ends a request: a long answer may take its time', async () => {
  vi.useFakeTimers()
  let line!: ReadableStreamDefaultController<Uint8Array>
  vi.stubGlobal('fetch', async () => new Response(new ReadableStream({ start: (end) => void (line = end) })))
  const manifest = http.send({ url: '/film.mpd', responseType: 'text' })
  // Four pieces 20 seconds apart take 80 seconds, far over the limit of 30, but each piece starts
  // the limit anew.
  for (const letter of 'slow') {
    await vi.advanceTimersByTimeAsync(20_000)
    line.enqueue(new TextEncoder().encode(letter))
  }
  line.close()
  await expect(manifest).resolves.toMatchObject({ data: 'slow' })

  // The expectation is attached before the clock moves, so the rejection at 30 seconds already
  // finds a handler.
  const silent = expect(http.send({ url: '/film.mpd' })).rejects.toMatchObject({ message: 'Network Error' })
  await vi.advanceTimersByTimeAsync(40_000)
  await silent
  vi.useRealTimers()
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
  // All tests here share one `http`: an interceptor left in place would fail the next request too.
  stop()
})

test('a manifest in UTF-16 is read as the text that it is', async () => {
  const text = '<MPD id="é"/>'
  vi.stubGlobal('fetch', async () => new Response(Buffer.from(`\uFEFF${text}`, 'utf16le')))
  expect((await http.send({ url: '/film.mpd', responseType: 'text' })).data).toBe(text)
})
