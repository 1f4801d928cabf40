/*
 * Checks the information panel where it covers a small player, and the note on audio description
 * that depends on the kind of service. Unlike a pop-over on a large player, the panel pauses the
 * film and lets it go on when closed.
 */
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { ServiceType, UserEvents } from '../..'
import { playFilm, press, showPlayer, soon } from '../../testing/player'

test('the R key shows what plays over the whole of a small player, whose film waits', async () => {
  const { player, root, video, told, control } = await playFilm({
    width: 600,
    content: { title: 'Trois clés' },
  })
  const panel = () => root.querySelector('[role=dialog]')
  player.focusPlayer()
  // Ctrl+R is a command of the application's menu, not the player's key R.
  root.dispatchEvent(new KeyboardEvent('keydown', { key: 'r', ctrlKey: true }))
  // The release carries no `ctrlKey`, as when Ctrl is let go first, so the keyup alone must not
  // open the panel.
  root.dispatchEvent(new KeyboardEvent('keyup', { key: 'r' }))
  expect(told.map(([name]) => name)).not.toContain(UserEvents.INFO_PANEL_SHOW)
  press('r')
  await soon(() => expect(panel()?.textContent).toContain('Trois clés'))
  await soon(() => expect(video.paused).toBe(true))
  await soon(() => expect(document.activeElement).toBe(control('Fermer')))

  // Enter presses the cross, which has the focus by now.
  await userEvent.keyboard('{Enter}')
  await soon(() => expect(panel()).toBeNull())
  await soon(() => expect(video.paused).toBe(false))
  expect(document.activeElement).toBe(root)
})

test('a live programme says that it is described for the blind; a film has its own track for them', async () => {
  const { player, root } = showPlayer()
  await player.init({ type: ServiceType.LIVE, useStorageForVolume: false })
  player.setContentData({ title: 'Le silo', audioDescription: true })
  await soon(() => expect(root.textContent).toContain('audiodescription disponible'))
  // Only the service type changes: the content still has `audioDescription: true`, yet the note
  // must go.
  player.setServiceType(ServiceType.ONDEMAND)
  await soon(() => expect(root.textContent).not.toContain('audiodescription'))
})
