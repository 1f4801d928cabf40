/** Finds the Chromium-based browser that the windows open in. */
import { accessSync, constants, statSync } from 'node:fs'
import { homedir } from 'node:os'
import { delimiter, join } from 'node:path'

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

/** Each program in each folder, the preferred program first. */
const placesOf = (programs, folders) =>
  programs.flatMap((program) => folders.filter(Boolean).map((folder) => join(folder, program)))

/** The path set in `CIRAVEL_BROWSER`, else the first browser on PATH, else one at a well-known place. */
export function findBrowser(system = process.platform) {
  const onPath = (process.env.PATH ?? '').split(delimiter)
  const chosen = process.env.CIRAVEL_BROWSER
  if (chosen) return [chosen, ...placesOf([chosen], onPath)].find(isProgram)
  const { folders, programs } = wellKnown[system] ?? { folders: () => [], programs: [] }
  return [...placesOf(names, onPath), ...placesOf(programs, folders())].find(isProgram)
}
