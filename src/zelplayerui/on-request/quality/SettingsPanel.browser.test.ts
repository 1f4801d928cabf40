/*
 * Opens the quality panel of a real player and checks the choice by mouse and keyboard, where the
 * focus goes, and what reaches the player service and the host. `openPanel` sets the levels before
 * it opens the panel, and both tests go on from there, one in a wide player and one in a small
 * one.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { UserEvents } from '../..'
import { coreOf } from '../../testing/core-of'
import { playFilm, type ShownPlayer, soon } from '../../testing/player'

beforeAll(() => page.viewport(1280, 600))

const levels = [
  { id: 'eco', name: 'Économique', label: '0,6 Go par heure', value: 800 },
  { id: 'standard', name: 'Standard', value: 1500 },
  { id: 'best', name: 'Maximale', value: 8000 },
]

/**
 * Resolves to the group of choices, once it is there.
 */
async function openPanel({ player, root, control }: ShownPlayer, defaultId: string, frugalId: string) {
  player.setBitrateLevelConfig(levels, defaultId, frugalId)
  player.enableBitrateLevel(true)
  await userEvent.hover(root)
  await userEvent.click(await soon(() => control('Qualité')))
  return soon(() => control('Sélection de la qualité vidéo'))
}
const focused = () => document.activeElement?.querySelector('.zelplayerui__btn-radio__label')?.textContent

test('a quality is chosen by click or arrow, round and round, and limits the picture', async () => {
  const shown = await playFilm()
  const group = await openPanel(shown, 'standard', 'eco')
  const { player, root, told, control } = shown
  // Set after the panel has opened, so that only the choices made below are counted.
  const limit = vi.spyOn(coreOf(player).playerService, 'setMaxBitrate')
  expect(root.textContent).toContain('Le réglage en qualité économique contribue')
  await soon(() => expect(document.activeElement).toBe(control('Fermer')))

  // The last level is chosen first, so that one step down must wrap round to the first and one
  // step up back to the last.
  await userEvent.click(group.lastElementChild!)
  await userEvent.keyboard('{ArrowDown}')
  await soon(() => expect(focused()).toBe('Économique'))
  await userEvent.keyboard('{ArrowUp}')
  await soon(() => expect(focused()).toBe('Maximale'))

  // The limits are the `value` of best, eco and best again: an arrow key chooses at once, without
  // Enter.
  expect(limit.mock.calls).toEqual([[8000], [800], [8000]])
  expect(told.filter(([name]) => String(name).includes('/settings/'))).toEqual([
    [UserEvents.SETTINGS_PANEL_SHOW, 'button_click'],
    [UserEvents.SETTINGS_BITRATE_LEVEL_UPDATED, { bitrate: 'best', origin: 'button_click' }],
    [UserEvents.SETTINGS_BITRATE_LEVEL_UPDATED, { bitrate: 'eco', origin: 'key_press' }],
    [UserEvents.SETTINGS_BITRATE_LEVEL_UPDATED, { bitrate: 'best', origin: 'key_press' }],
  ])
})

test('on a small player the panel begins at the chosen quality and gives the focus back to its button', async () => {
  const shown = await playFilm({ width: 600 })
  const { root, control } = shown
  // No level has the id "gone", so the text about the frugal quality must be left out.
  await openPanel(shown, 'best', 'gone')
  await soon(() => expect(focused()).toBe('Maximale'))
  expect(root.querySelector('[role=dialog]')!.getAttribute('aria-label')).toBe('Qualité')
  expect(root.textContent).not.toContain('empreinte carbone')
  // The panel leaves the focus where it is once it has faded in.
  await soon(() => expect(root.querySelector('[role=dialog]')!.className).not.toContain('fade'))
  // Checked again after the fade, because the end of the animation could have moved the focus.
  expect(focused()).toBe('Maximale')
  await userEvent.keyboard('{Escape}')
  await soon(() => expect(document.activeElement).toBe(control('Qualité')))
})
