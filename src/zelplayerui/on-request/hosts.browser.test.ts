import { expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { type Playlist, PlaylistType, ServiceType, setLanguage, UserEvents } from '..'
import { FrenchStringTable } from '../i18n/fr'
import { film, playFilm, showPlayer, soon } from '../testing/player'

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

const pack: Playlist = { type: PlaylistType.PACK, items: [{ content: {}, stream: { url: film } }] }
test.each<[type: ServiceType, playlist: Playlist | null, classes: string]>([
  [ServiceType.ONDEMAND, null, '--novzl'],
  [ServiceType.ONDEMAND, pack, ''],
  [ServiceType.ONDEMANDLIGHT, pack, '--light --novzl'],
  [ServiceType.LIVE, null, 'live --novzl'],
])('hosts know the control bar of %s with %j by its classes "%s"', async (type, playlist, classes) => {
  const { player, root } = showPlayer()
  player.setPlaylist(playlist)
  await player.init({ type, useStorageForVolume: false })
  const bar = await soon(() => root.querySelector('[role=toolbar]')!)
  const own = [...bar.classList].filter((name) => /--|live/.test(name))
  expect(own.join(' ').replaceAll('zelplayerui__controlbar', '')).toBe(classes)
})

test('a host can give all players of its page another language', async () => {
  onTestFinished(() => setLanguage(FrenchStringTable))
  const { control } = await playFilm()
  setLanguage({ PAUSE_BUTTON: 'Pause' })
  await soon(() => expect(control('Pause')).toBeTruthy())
})

test('a phone, whose own keys alone change its volume, has no slider for it', async () => {
  vi.spyOn(navigator, 'platform', 'get').mockReturnValue('iPhone')
  onTestFinished(() => void vi.restoreAllMocks())
  const { root, control } = await playFilm()
  expect([control('Désactiver le son').tagName, root.querySelector('.volume-component input')]).toEqual([
    'BUTTON',
    null,
  ])
})
