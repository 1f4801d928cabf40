/**
 * What the application's own arguments can tell the browser: no windows on the screen, a port for tools, and the keys
 * of servers that are trusted without a certificate authority.
 */
const isBrowserSwitch = /^--(headless|remote-debugging-port|ignore-certificate-errors-spki-list)(=|$)/

/** Behind "--" stands what came from outside, such as a link. */
export function browserSwitches(argv: readonly string[]): string[] {
  const end = argv.indexOf('--')
  return argv.slice(0, end < 0 ? undefined : end).filter((text) => isBrowserSwitch.test(text))
}
