/*
 * Mounts the modal in a real browser and checks what it offers and what it emits. The first test
 * walks through lists of videos and compares the button's text, the preselected quality and the
 * disabled controls. The second uses only the keyboard, so it also depends on the order of focus
 * in the dialog. Both change the component's `key` to get a newly mounted modal, whose initial
 * choice follows from the videos given.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, nextTick, shallowRef } from 'vue'
import { OfflineStatus, REQUESTED_QUALITY } from '@/constants'
import { Video } from '@/renderer/model/contents/Video'
import { show } from '@/renderer/testing/show'
import QualityChoiceModal from './QualityChoiceModal.vue'

const { MAXIMUM, MEDIUM, MINIMUM } = REQUESTED_QUALITY

/**
 * Without a quality the film counts as not downloaded; with one it is a finished download in that
 * quality.
 */
function film(quality?: REQUESTED_QUALITY): Video {
  const video = new Video('1', 'Corbeval')
  if (quality) {
    video.offline.status = OfflineStatus.Finished
    video.downloadQuality = quality
  }
  return video
}

test('one quality is chosen for all videos; the one that all of them have is not offered again', async () => {
  const cases: [videos: Video[], button: string, chosen: string, greyed: string[]][] = [
    [[], 'Télécharger', 'medium', []],
    [[film()], 'Télécharger', 'medium', []],
    [[film(), film(MINIMUM)], 'Télécharger toutes les vidéos', 'medium', []],
    [[film(MAXIMUM)], 'Remplacer le téléchargement', 'maximum', ['maximum', 'button']],
    [[film(MINIMUM), film(MINIMUM)], 'Remplacer les téléchargements', 'minimum', ['minimum', 'button']],
    [[film(MAXIMUM), film(MEDIUM)], 'Remplacer les téléchargements', 'medium', []],
  ]
  const videos = shallowRef<Video[]>([])
  const opened = shallowRef(0)
  const root = show(() => h(QualityChoiceModal, { key: opened.value, videos: videos.value }))
  for (const [given, button, chosen, greyed] of cases) {
    videos.value = given
    // A new key mounts the modal again, so that no choice of the previous case is carried over.
    opened.value++
    await nextTick()
    const validate = root.querySelector<HTMLButtonElement>('button.btn')!
    const inputs = [...root.querySelectorAll('input')]
    // The validating button has an empty `value` and is therefore listed as 'button', after the
    // inputs. Two films in minimum give ['minimum', 'button']; one in maximum and one in medium
    // share no quality, so nothing is greyed.
    expect([
      validate.textContent!.trim(),
      inputs.find((input) => input.checked)?.value,
      [...inputs, validate].filter((input) => input.disabled).map((input) => input.value || 'button'),
    ]).toEqual([button, chosen, greyed])
  }
})

test('the choice is handed on by keyboard alone, and Escape closes without one', async () => {
  const [onValidate, onClose] = [vi.fn(), vi.fn()]
  const videos = shallowRef([film()])
  show(() =>
    h(QualityChoiceModal, {
      key: videos.value[0]!.downloadQuality,
      videos: videos.value,
      onValidate,
      onClose,
    }),
  )
  await expect.element(page.getByRole('dialog')).toHaveFocus()
  // Tab enters the radio group at the preselected medium, the arrow moves on to minimum, and the
  // second Tab reaches the button.
  await userEvent.keyboard('{Tab}{ArrowRight}{Tab}{Enter}')
  videos.value = [film(MAXIMUM)]
  // Enter left the focus on the old button, so waiting for the dialog's focus keeps the next keys
  // from reaching the old modal.
  await expect.element(page.getByRole('dialog')).toHaveFocus()
  // Maximum is greyed here, so Tab lands on a choice that is enabled, and the space bar selects
  // it: medium.
  await userEvent.keyboard('{Tab} {Tab}{Enter}')
  expect(onValidate.mock.calls).toMatchObject([
    [{ quality: MINIMUM, replace: false }],
    [{ quality: MEDIUM, replace: true }],
  ])
  expect(onClose).not.toHaveBeenCalled()
  await userEvent.keyboard('{Escape}')
  expect(onClose).toHaveBeenCalledOnce()
})
