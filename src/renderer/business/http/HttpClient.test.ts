import { expect, test, vi } from 'vitest'
import { http } from './HttpClient'

test('a manifest in UTF-16 is read as the text that it is', async () => {
  const text = '<MPD id="é"/>'
  vi.stubGlobal('fetch', async () => new Response(Buffer.from(`\uFEFF${text}`, 'utf16le')))
  expect((await http.send({ url: '/film.mpd', responseType: 'text' })).data).toBe(text)
})
