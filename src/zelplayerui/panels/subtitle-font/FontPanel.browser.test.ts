/*
 * Goes through the panel for the look of subtitles by keyboard and checks the style, the events
 * told to the host and the preview. `openOptions` sets a style, opens the panel by way of the
 * languages pop-over and returns once the focus rests on the cross, from where the tests count
 * their Tabs. Its `heard` empties the list of events at each call, so every check sees only what
 * came since the last one.
 */
import { beforeAll, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { type SubtitleStyle, UserEvents, ZelPlayerUiEvents } from '../..'
import { playFilm, soon } from '../../testing/player'

/** Large enough for the pointer to reach all of the player. */
beforeAll(() => page.viewport(1280, 720))

async function openOptions(style: SubtitleStyle) {
  const shown = await playFilm()
  shown.player.setSubtitleStyle(style)
  const heard = () => shown.told.splice(0).filter(([name]) => /subtitles/.test(String(name)))
  // Throws away what came before, so that the tests hear only of the panel.
  heard()
  await userEvent.click(shown.control('Langues'))
  await soon(() => expect(document.activeElement).toBe(shown.control('Fermer')))
  const options = page.getByRole('button', { name: 'Options des sous-titres' })
  ;(options.element() as HTMLElement).focus()
  await userEvent.keyboard('{Enter}')
  // The focus is first on the button that leads back, then on the cross once the panel has faded in.
  await soon(() => expect(shown.root.querySelector('input[type=range][max="6"]')).not.toBeNull())
  await soon(() => expect(document.activeElement).toBe(shown.control('Fermer')))
  return { ...shown, heard }
}

test('by keyboard alone subtitles get another look, of which the host hears', async () => {
  const { player, heard } = await openOptions({})
  expect(heard()).toEqual([])

  await userEvent.keyboard('{Tab}{Tab}')
  expect(document.activeElement?.role).toBe('combobox')
  // Only the font taken with Enter is told, not those passed on the way.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}{Enter}')
  expect(heard()).toEqual([
    [ZelPlayerUiEvents.SUBTITLES_CUSTOMIZE, { font: 'Georgia' }],
    [UserEvents.SUBTITLES_FONT_CHANGED, 'Georgia'],
  ])

  await userEvent.keyboard('{Tab}{ArrowRight}')
  expect(heard().at(-1)).toEqual([UserEvents.SUBTITLES_FONT_SIZE_CHANGED, '1.5rem'])

  // Colours are chosen by the arrow itself. From no colour, three steps pass white and black and
  // end at blue; each step tells the host, so only the last two events count.
  await userEvent.keyboard('{Tab}{ArrowRight}{ArrowRight}{ArrowRight}')
  expect(heard().slice(-2)).toEqual([
    [UserEvents.SUBTITLES_FONT_COLOR_CHANGED, '#0000ff'],
    [ZelPlayerUiEvents.SUBTITLES_CUSTOMIZE, expect.objectContaining({ fontColor: '#0000ff' })],
  ])
  expect(document.activeElement?.textContent).toBe('Bleu')
  // One step left from the first choice goes round to the last. On blue text only none, white and
  // yellow are offered, so that is yellow.
  await userEvent.keyboard('{Tab}{ArrowLeft}')
  expect(player.getSubtitleStyle()).toEqual({
    font: 'Georgia',
    fontSize: '1.5rem',
    fontColor: '#0000ff',
    backgroundColor: '#ffff00',
  })

  // Empties the list, so that the next check has the events of the reset alone.
  heard()
  await userEvent.keyboard('{Tab}{Enter}')
  expect(heard()).toEqual([[UserEvents.SUBTITLES_DEFAULT_STYLE], [ZelPlayerUiEvents.SUBTITLES_CUSTOMIZE, {}]])
})

test('the preview has the font of the film, also on a machine that lacks the chosen one', async () => {
  const { root } = await openOptions({ font: 'Georgia' })
  const line = root.querySelector('.zelplayerui__captions')!.appendChild(document.createElement('span'))
  const preview = root.querySelector('.zelplayerui__font-panel__preview span')!
  // The computed value is the list of fonts asked for, not the one found on the machine, so the
  // test holds without Georgia, too.
  expect(getComputedStyle(preview).fontFamily).toBe(getComputedStyle(line).fontFamily)
  expect(getComputedStyle(line).fontFamily).toBe('Georgia, serif')
})

test('the panel shows the style in force, also one that it does not offer itself', async () => {
  const { root, heard } = await openOptions({ font: 'Verdana', fontSize: '3rem', fontColor: '#ffffff' })
  // Opening the panel must not report or replace a style it does not offer, such as Verdana.
  expect(heard()).toEqual([])
  expect(root.querySelector('[role=combobox]')!.textContent).toContain('Verdana')
  expect(root.querySelector('input[max="6"]')!.getAttribute('aria-valuetext')).toBe('Grand')
  const chosen = root.querySelectorAll('.zelplayerui__font-panel [aria-checked=true]')
  // The first is the text colour; the second is the background, for which the style gave none.
  expect(Array.from(chosen, ({ textContent }) => textContent)).toEqual(['Blanc', 'Aucune'])
})
