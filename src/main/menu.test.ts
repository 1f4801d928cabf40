/*
 * Builds the menu for one system with targets that record each call instead of acting on it. The
 * first test flattens the resulting tree into compact text and compares it menu by menu, so a
 * changed order, state or system restriction shows up. The second clicks items by id and compares
 * what the targets have recorded.
 */
import { expect, test } from 'vitest'
import { i18n } from '@/i18n'
import type { MenuItemTemplate, SystemKind } from '@/shell/types'
import { menuTemplate } from './menu'

/**
 * Each call starts an empty record, which the three targets share, so `done` keeps the calls in
 * the order they came.
 */
const menuOf = (system: SystemKind) => {
  const done: unknown[][] = []
  const menus = menuTemplate(system, {
    send: (channel, ...args) => void done.push([channel, ...args]),
    checkForUpdate: () => void done.push(['check']),
    enterFullScreen: () => void done.push(['full screen']),
  })
  return { menus, done }
}

/** "id" or the label, "-" for a separator, "!" after what starts off, "x" before a tick item. */
const outline = (items: MenuItemTemplate[]): string =>
  items
    .map(({ id, label, separator, enabled, checked, submenu }) => {
      // A separator carries neither id nor label and would otherwise read as "undefined!".
      if (separator) return '-'
      // Ordinary items have `checked` undefined, so the comparison with `false` marks tick items
      // alone.
      const name = `${checked === false ? 'x' : ''}${id ?? label}${enabled ? '' : '!'}`
      return submenu ? `${name}(${outline(submenu)})` : name
    })
    .join(' ')

/**
 * `display` brings its own trailing space, so an empty string leaves no double space on macOS.
 */
const preferences = (display: string) =>
  `prefs(prefs_storage prefs_audio_video ${display}prefs_play PREFS_CONFIDENTIALITY)`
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
      `Ciravel(about ${preferences('')} - hide hideothers - quit)`,
      view,
      `command(player_quit! Activer/Désactiver le plein écran ${player})`,
      account,
      'help(talvek_help update release_notes - CGV)',
    ],
  ],
  [
    'win32',
    [
      `&Lecteur(${preferences('prefs_display ')} - hide - quit)`,
      view,
      `command(player_quit! fullscreen_enter! ${player})`,
      account,
      'help(talvek_help update release_notes - CGV - about)',
    ],
  ],
])('the menu bar on %s', (system, menus) => {
  // Wrapping each menu in a list of its own gives one text per menu.
  expect(menuOf(system).menus.map((menu) => outline([menu]))).toEqual(menus)
})

test('commands reach the window, the updater or the full-screen state', () => {
  const { menus, done } = menuOf('win32')
  // A match is clicked whether it is enabled or not, so `change_account`, which starts off, can be
  // tested too.
  const choose = (id: string, items = menus): void =>
    items.forEach((item) => (item.id === id ? item.click?.() : choose(id, item.submenu ?? [])))
  // The configuration is read after the menu's table.
  i18n.useOperator('https://vod.elsewhere.test/')

  const commands: [id: string, ...does: unknown[]][] = [
    ['prefs_play', 'preferences', 'play'],
    ['filter_by_rent', 'contents_filter_by', { filter: 'rent' }],
    ['change_account', 'go_login'],
    ['talvek_help', 'talvek_help', { link: 'https://vod.elsewhere.test/assistance/' }],
    ['CGV', 'talvek_cgv', { url: '/cgv/cgv_fr.html' }],
    ['update', 'check'],
    ['fullscreen_enter', 'full screen'],
  ]
  for (const [id] of commands) choose(id)
  // This also fails on a click that reached two targets, or on calls in another order.
  expect(done).toEqual(commands.map(([, ...does]) => does))
})
