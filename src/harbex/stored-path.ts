/**
 * The path of a fragment's file: the manifest's path without characters that some system refuses, and without names
 * that Windows reserves or shortens. The fragment server converts the player's requests in the same way.
 */
export function toStoredPath(path: string): string {
  return path
    .replace(/[:*?|"<>\\]/g, '_')
    .split('/')
    .map((name) => (isStep(name) ? name : toStoredName(name)))
    .join('/')
}

const isStep = (name: string) => name === '.' || name === '..'

const toStoredName = (name: string) =>
  name.replace(/[. ]$/, '_').replace(/^(con|prn|aux|nul|com\d|lpt\d)(?=\.|$)/i, '$1_')
