/**
 * The path of a fragment on the disk, without the characters that some system takes in no name, nor the names that
 * Windows keeps for devices or cuts short. A player asks for the names that the manifest gives: they pass here, too.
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
