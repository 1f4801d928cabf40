import { existsSync, readdirSync } from 'node:fs'
import { cp, readFile, rename } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { removeDir } from '@/remove-dir'
import { replaceFile } from '@/replace-file'

/**
 * The browser hands such an address to the mail program without asking, also for a frame that nobody has touched. It
 * asks the user before it opens any other program.
 */
export const FORBIDDEN_SCHEME = 'mailto:'

type Tree = { [name: string]: unknown }

/** Turns off what a browser offers or asks on its own, such as translations and saved passwords. */
const preferences: Tree = {
  translate: { enabled: false },
  credentials_enable_service: false,
  autofill: { profile_enabled: false, credit_card_enabled: false },
  browser: { enable_spellchecking: false },
  custom_handlers: { enabled: false },
  // A redirect to such an address would crash the browser: `NewPages` stops it.
  policy: { url_blocklist: [`${FORBIDDEN_SCHEME}*`] },
  // Whoever sits between the user and the operator would be let in by one click, and then for a week.
  ssl: { error_override_allowed: false },
  hardware: { screen_capture_enabled: false },
  // No key changes the size of a page, so that none could give it back its own.
  partition: { per_host_zoom_levels: null },
  profile: {
    password_manager_enabled: false,
    // Otherwise the browser offers to restore pages after a kill.
    exit_type: 'Normal',
    // 2 is "blocked": no page may ask the user for devices or files.
    default_content_setting_values: {
      notifications: 2,
      bluetooth_guard: 2,
      hid_guard: 2,
      serial_guard: 2,
      usb_guard: 2,
      file_system_read_guard: 2,
      file_system_write_guard: 2,
    },
    // The application's page needs the cookies of the sign-on window, although its own origin is another.
    cookie_controls_mode: 0,
    block_third_party_cookies: false,
  },
}

/** Writes the settings that no start switch has. Only for a profile that no browser uses at the moment. */
export async function prepareProfile(folder: string): Promise<void> {
  const path = join(folder, 'Default', 'Preferences')
  const former = await readFile(path, 'utf8').then(parse, () => ({}))
  const wanted = JSON.stringify(merge(former, preferences))
  if (wanted !== JSON.stringify(former)) replaceFile(path, wanted)
}

function parse(text: string): Tree {
  try {
    return JSON.parse(text) as Tree
  } catch {
    return {}
  }
}

const isTree = (value: unknown): value is Tree =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

function merge(former: Tree, wanted: Tree): Tree {
  const merged = { ...former }
  for (const [name, value] of Object.entries(wanted)) {
    const old = former[name]
    merged[name] = isTree(value) ? merge(isTree(old) ? old : {}, value) : value
  }
  return merged
}

/**
 * Where the user's data has lain before without a profile, he had that of another folder: he goes on with a copy, or
 * his films would be gone. Looks at once, before anybody makes the folder.
 */
export async function takeOverProfile(folder: string, former: string): Promise<void> {
  const data = existsSync(dirname(folder)) ? readdirSync(dirname(folder)) : []
  if (folder === former || data.length === 0 || data.includes(basename(folder))) return
  const unfinished = `${folder}-unfinished`
  const isWanted = (path: string) => !/^Singleton|Cache$/.test(basename(path))
  await removeDir(unfinished)
  await cp(former, unfinished, { recursive: true, filter: isWanted })
  await rename(unfinished, folder)
}
