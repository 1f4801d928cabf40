import { join } from 'node:path'

/** What to change in the environment so that a program takes the folder for its user's home, on every system. */
export const homeVariables = (home) => ({
  HOME: home,
  XDG_CONFIG_HOME: '',
  USERPROFILE: home,
  APPDATA: join(home, 'AppData', 'Roaming'),
  LOCALAPPDATA: join(home, 'AppData', 'Local'),
})
