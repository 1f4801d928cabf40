/** The path of the browser, or nothing when the machine has none. */
export function findBrowser(system?: NodeJS.Platform): string | undefined
export function hasOnlySnaps(): boolean
