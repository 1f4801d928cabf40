/*
 * Plays the browser's end of the pipe by hand, with replies that rely on commands being numbered
 * from 1 in the order of sending.
 */
import { PassThrough } from 'node:stream'
import { expect, test } from 'vitest'
import { DevToolsPipe } from './devtools'

test('answers find their command however the pipe cuts them; nobody waits for a page that has gone', async () => {
  const [output, input] = [new PassThrough(), new PassThrough()]
  const pipe = new DevToolsPipe(output, input)
  const comes = (...messages: object[]) => {
    const bytes = Buffer.from(messages.map((message) => `${JSON.stringify(message)}\0`).join(''))
    // With the two answers below, the first takes 39 bytes, so the piece of bytes 35 to 41 holds
    // its end and the start of the second.
    for (let at = 0; at < bytes.length; at += 7) input.write(bytes.subarray(at, at + 7))
  }

  const attached = pipe.attach('T')
  comes({ id: 1, result: { sessionId: 'S' } })
  const page = await attached
  const refused = page.send('Page.close')
  const answered = page.send('Page.getNavigationHistory')
  const forgotten = page.send('Page.reload')
  comes({ id: 3, result: 'é', sessionId: 'S' }, { id: 2, error: { message: 'no' }, sessionId: 'S' })
  expect(await answered).toBe('é')
  await expect(refused).rejects.toThrow('Page.close: no')

  // Command 4, the reload, has had no answer, so only the detaching can settle it.
  comes({ method: 'Target.detachedFromTarget', params: { sessionId: 'S' } })
  await expect(forgotten).rejects.toThrow('closed')
  await expect(page.send('Page.reload')).rejects.toThrow('closed')
  const last = pipe.browser.send('Browser.getVersion')
  input.destroy()
  await expect(last).rejects.toThrow('closed')
})
