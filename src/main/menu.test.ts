import { expect, test, vi } from 'vitest'
import type { MenuItemTemplate, SystemKind } from '@/shell/types'
import type { MainApplication } from './MainApplication'
import { menuTemplate } from './menu'

const application = (system: SystemKind) => {
  const sent: unknown[][] = []
  const check = vi.fn()
  const setFullScreen = vi.fn()
  const main = {
    send: (...message: unknown[]) => void sent.push(message),
    updater: { check },
    mainWindow: { setFullScreen },
  } as unknown as MainApplication
  return { menus: menuTemplate(system, main), sent, check, setFullScreen }
}

/** "id" or the label, "-" for a separator, "!" after what starts off, "x" before a tick item. */
const outline = (items: MenuItemTemplate[]): string =>
  items
    .map(({ id, label, separator, enabled, checked, submenu }) => {
      if (separator) return '-'
      const name = `${checked === false ? 'x' : ''}${id ?? label}${enabled ? '' : '!'}`
      return submenu ? `${name}(${outline(submenu)})` : name
    })
    .join(' ')

const preferences = 'prefs(prefs_storage prefs_audio_video prefs_display prefs_play PREFS_CONFIDENTIALITY)'
const view =
  'view(refreshcontent! - sort_by(xsort_by_default xsort_by_creation_date xsort_by_download_date ' +
  'xsort_by_expiration_date xsort_by_alpha) filter_by(xfilter_by_all xfilter_by_digital_copy xfilter_by_sell ' +
  'xfilter_by_rent))'
const player = 'go_to_start! play_pause! - volume_decrease! volume_increase! player_mute! player_unmute!'
const account = 'myAccount(connect_account disconnect_account! change_account! backup_digital_copy!)'

test.each<[SystemKind, string[]]>([
  [
    'darwin',
    [
      `Ciravel(about ${preferences} - hide hideothers - quit)`,
      view,
      `command(player_quit! Activer/Désactiver le plein écran ${player})`,
      account,
      'help(talvek_help update release_notes - CGV)',
    ],
  ],
  [
    'win32',
    [
      `&Lecteur(${preferences} - hide - quit)`,
      view,
      `command(player_quit! fullscreen_enter! ${player})`,
      account,
      'help(talvek_help update release_notes - CGV - about)',
    ],
  ],
])('the menu bar on %s', (system, menus) => {
  expect(application(system).menus.map((menu) => outline([menu]))).toEqual(menus)
})

test('commands reach the window, the updater or the full-screen state', () => {
  const { menus, sent, check, setFullScreen } = application('win32')
  const choose = (id: string, items = menus): void =>
    items.forEach((item) => (item.id === id ? item.click?.() : choose(id, item.submenu ?? [])))

  for (const id of ['prefs_play', 'filter_by_rent', 'change_account', 'CGV', 'update', 'fullscreen_enter'])
    choose(id)
  expect(sent).toEqual([
    ['preferences', 'play'],
    ['contents_filter_by', { filter: 'rent' }],
    ['go_login'],
    ['talvek_cgv', { url: '/cgv/cgv_fr.html' }],
  ])
  expect(check).toHaveBeenCalledWith(true)
  expect(setFullScreen).toHaveBeenCalledWith(true)
})
