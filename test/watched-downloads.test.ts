/** Who watches a film while it comes sees all that is here. */
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { eventually } from './application'
import { testCustomer, type TestUser } from './user'
import { withStore } from './window-store'

let user: TestUser
beforeAll(async () => {
  user = await testCustomer()
})
beforeEach(async () => {
  const { control } = user.operator
  await control.do({ type: 'end-faults' })
  // The first fragments come at once, the others only when the faults end.
  await control.do({ type: 'fault', fault: { address: '.m4s', times: 9 } })
  // The order of the two faults matters: the one above covers nine requests for fragments, and
  // this one holds back those that follow.
  await control.do({ type: 'fault', fault: { address: '.m4s', delay: 600_000 } })
})
afterAll(() => user.leave())

/** Begins a download, and resolves with the seconds of picture and sound that are here. */
async function downloadBeginning(film: string): Promise<number> {
  await user.download(film)
  return eventually('the beginning is here', async () => {
    const folder = (await readdir(user.videos)).find((name) => name.startsWith(`${film}_`))!
    const files = await readdir(join(user.videos, folder), { recursive: true })
    const fragments = (track: string) =>
      files.filter((name) => name.startsWith(track) && name.endsWith('.m4s'))
    // A fragment lasts four seconds, and a moment can be shown only if both tracks have it, so the
    // shorter track counts: three of picture and five of sound give 12 seconds. A single pair
    // gives 4, which is not enough, and the wait goes on.
    const seconds = 4 * Math.min(fragments('video').length, fragments('audio-fre').length)
    return seconds > 4 ? seconds : undefined
  })
}

test('a film whose download is paused is shown as far as it is here', async () => {
  const seconds = await downloadBeginning('V6')
  await withStore(user.window, (store) =>
    store.dispatch('Contents/pause', { video: store.getters['Contents/getVideoFromVideoId']('V6')! }),
  )
  await user.play('Ceux de la dune morte')
  await user.window.waitForSelector('::-p-text(Téléchargement en pause)')
  const position = await withStore(
    user.window,
    (store) => store.getters['Contents/getVideoFromVideoId']('V6')!.playParameters.currentPlaybackPosition,
  )
  // The film has to play to the end of what is here, with a second's tolerance: with 12 seconds on
  // the disk, the position must be past 11.
  expect(position).toBeGreaterThan(seconds - 1)
  await user.press('Fermer')
})

test('a film goes on after a loss of network', async () => {
  await downloadBeginning('V4')
  await user.play('Les Horlogers de Valmuret')
  let refusals = 0
  user.window.on('response', (answer) => (refusals += Number(answer.status() === 404)))
  await user.loseNetwork()
  // A plain false would be an answer, so it is turned into undefined to keep waiting until the
  // tenth 404.
  await eventually('the player misses what comes next', () => refusals > 9 || undefined)
  // This also ends the delay set before the test, without which the remaining fragments would not
  // come and V4 would not finish.
  await user.regainNetwork()
  await user.sees('V4', 'FINISHED medium')
  await user.hasPlayed(12)
})
