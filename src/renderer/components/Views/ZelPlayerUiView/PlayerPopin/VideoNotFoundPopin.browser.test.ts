/*
 * Checks in a real browser layout that the popin's answers fit inside its body without being cut
 * off.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { show } from '@/renderer/testing/show'
import VideoNotFoundPopin from './VideoNotFoundPopin.vue'

test('all answers to a missing film are in sight in the smallest window', async () => {
  await page.viewport(680, 290)
  const root = show(() => h(VideoNotFoundPopin))
  const { bottom } = root.querySelector('.popin__body')!.getBoundingClientRect()
  const answers = [...root.querySelectorAll('.radio-button')].map(
    (each) => each.getBoundingClientRect().bottom,
  )
  // The count comes first: with no answers `Math.max` gives -Infinity, and the next check would
  // pass.
  expect(answers).toHaveLength(3)
  expect(Math.max(...answers)).toBeLessThanOrEqual(bottom)
})
