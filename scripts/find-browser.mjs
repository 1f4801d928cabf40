/** Finds the Chromium-based browser that the windows open in. */
import { accessSync, constants, readFileSync, realpathSync, statSync } from 'node:fs'
import { homedir } from 'node:os'
import { basename, delimiter, join } from 'node:path'

const names = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge',
  'brave-browser',
]

/** Where each system keeps its programs, and the browsers there. */
const wellKnown = {
  darwin: {
    folders: () => ['/Applications', join(homedir(), 'Applications')],
    programs: ['Google Chrome', 'Chromium', 'Microsoft Edge'].map(
      (name) => `${name}.app/Contents/MacOS/${name}`,
    ),
  },
  win32: {
    folders: () => ['PROGRAMFILES', 'PROGRAMFILES(X86)', 'LOCALAPPDATA'].map((name) => process.env[name]),
    programs: [
      'Google/Chrome/Application/chrome.exe',
      'Chromium/Application/chrome.exe',
      'Microsoft/Edge/Application/msedge.exe',
    ],
  },
}

function isProgram(path) {
  try {
    accessSync(path, constants.X_OK)
    return statSync(path).isFile()
  } catch {
    return false
  }
}

/** Whether a program is from the Snap store, where each is a link to "snap", or a script that only calls such a one. */
function isSnap(path) {
  try {
    const program = realpathSync(path)
    if (basename(program) === 'snap' || program.startsWith('/snap/bin/')) return true
    return statSync(program).size < 10_000 && readFileSync(program, 'utf8').includes('/snap/bin/')
  } catch {
    return false // It can be run, but not read.
  }
}

/** Each program in each folder, the preferred program first. */
const placesOf = (programs, folders) =>
  programs.flatMap((program) => folders.filter(Boolean).map((folder) => join(folder, program)))

/** The path set in `CIRAVEL_BROWSER`, else the browsers on PATH, then those at well-known places. */
function browsers(system) {
  const onPath = (process.env.PATH ?? '').split(delimiter)
  const chosen = process.env.CIRAVEL_BROWSER
  if (chosen) return [chosen, ...placesOf([chosen], onPath)].filter(isProgram)
  const { folders, programs } = wellKnown[system] ?? { folders: () => [], programs: [] }
  return [...placesOf(names, onPath), ...placesOf(programs, folders())].filter(isProgram)
}

/** The first browser that is not from the Snap store: such a one may not write into the application's folders. */
export const findBrowser = (system = process.platform) => browsers(system).find((path) => !isSnap(path))

/** Whether the only browsers are from the Snap store. */
export const hasOnlySnaps = () => !findBrowser() && browsers(process.platform).length > 0
