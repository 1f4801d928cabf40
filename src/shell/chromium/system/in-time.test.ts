/*
 * Drives `inTime` with a question that is answered by hand, to show that a silent path is refused
 * until its late answer arrives.
 */
import { expect, test } from 'vitest'
import { inTime } from './in-time'

test('a disk that does not answer counts as gone until it does', async () => {
  let answer: (text: string) => void = () => {}
  let questions = 0
  const ask = () => {
    questions++
    return new Promise<string>((resolve) => (answer = resolve))
  }
  await expect(inTime('/share', ask, 10)).rejects.toThrow('does not answer: /share')
  await expect(inTime('/share', ask, 10)).rejects.toThrow('does not answer')
  expect(questions, 'a question takes a thread').toBe(1)

  answer('late')
  // `inTime` releases the path in promise callbacks that follow the answer; `setImmediate` fires
  // after these.
  await new Promise(setImmediate)
  const next = inTime('/share', ask)
  answer('here')
  expect(await next).toBe('here')
})
