import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { ServiceType, UserEvents } from '..'
import { film, playFilm, soon } from '../testing/player'

const buttons = (root: HTMLElement) =>
  [...root.querySelectorAll('.zelplayerui__toolbar button')].map((button) =>
    button.getAttribute('aria-label'),
  )

test('a live service has buttons for its channels instead of a pause', async () => {
  const { root, told, control } = await playFilm({ type: ServiceType.LIVE })
  await soon(() =>
    expect(buttons(root).slice(0, 3)).toEqual([
      "Démarrer l'enregistrement",
      'Chaine précédente',
      'Chaine suivante',
    ]),
  )
  expect(buttons(root)).not.toContain('Mettre en pause')
  await userEvent.click(control('Chaine suivante'))
  control('Chaine précédente').focus()
  await userEvent.keyboard('{Enter}')
  expect(told.slice(-2)).toEqual([
    [UserEvents.CHANNEL_NEXT, { origin: 'button_click' }],
    [UserEvents.CHANNEL_PREVIOUS, { origin: 'key_press' }],
  ])
})

test('until a channel has its picture its logo is seen', async () => {
  const { root, player, video } = await playFilm({ type: ServiceType.LIVE })
  const logo = () => root.querySelector('.zelplayerui__image-panel img')?.getAttribute('src')
  vi.spyOn(video, 'play').mockReturnValue(new Promise(() => undefined))
  player.setCurrentChannelData({ id: 'a', logos: { square: 'data:,a' } })
  player.load({ url: film })
  await soon(() => expect(logo()).toBe('data:,a'))
  player.setCurrentChannelData({ id: 'b' })
  await soon(() => expect(logo()).toBeNull())
  vi.restoreAllMocks()
  player.play()
  await soon(() => expect(logo()).toBeUndefined())
})

test('the light player can be paused and made silent, and no more', async () => {
  const { root, video, control } = await playFilm({ type: ServiceType.ONDEMANDLIGHT, width: 400 })
  await soon(() => expect(buttons(root)).toEqual(['Mettre en pause', 'Désactiver le son']))
  await userEvent.hover(root)
  await soon(() => expect(control('Mettre en pause').offsetWidth).toBeGreaterThan(40))
  await userEvent.click(control('Mettre en pause'))
  await soon(() => expect(video.paused).toBe(true))
})
