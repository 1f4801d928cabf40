/**
 * What the application's own arguments can tell the browser: no windows on the screen, a port for tools, and the keys
 * of servers that are trusted without a certificate authority.
 */
const isBrowserSwitch = /^--(headless|remote-debugging-port|ignore-certificate-errors-spki-list)(=|$)/

export function browserSwitches(argv: readonly string[]): string[] {
  return ownArguments(argv).filter((text) => isBrowserSwitch.test(text))
}

/** The path of the browser's program, where a start names it. */
export function chosenBrowser(argv: readonly string[]): string | undefined {
  return ownArguments(argv)
    .find((text) => text.startsWith(BROWSER))
    ?.slice(BROWSER.length)
}

export const BROWSER = '--browser='

/**
 * Whoever starts the operator's services on this machine says this: their certificate and licences suit only the
 * shell's own decryption module, whatever the browser has.
 */
export const OWN_DECRYPTION = '--own-decryption'

export const usesOwnDecryption = (argv: readonly string[]): boolean =>
  ownArguments(argv).includes(OWN_DECRYPTION)

/** The arguments before "--". Those after it come from outside, such as a link. */
function ownArguments(argv: readonly string[]): readonly string[] {
  const end = argv.indexOf('--')
  return argv.slice(0, end < 0 ? undefined : end)
}
