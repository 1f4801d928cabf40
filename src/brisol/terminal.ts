/** How the operator's statistics name the machine and its browser. */

const DEFAULT_PREFIX = 'HTML5PLAYER_WIN_v01.03.00'

interface Terminal {
  /** Without spaces: "Windows10". */
  system: string
  /** "x64" */
  wordSize: string
  engine: string
  /**
   * Empty when the user agent names neither Chrome nor AppleWebKit.
   */
  engineVersion: string
}

/** "Windows10-x64-Blink-140.0.0.0" */
export function getTerminalId(): string {
  const { system, wordSize, engine, engineVersion } = inspect(navigator.userAgent)
  return [system, wordSize, engine, engineVersion].join('-')
}

/**
 * Unlike the terminal's name, this one puts the system last and leaves out the word size.
 */
export function getStatsId(prefix = DEFAULT_PREFIX): string {
  const { system, engine, engineVersion } = inspect(navigator.userAgent)
  return [prefix, engine, engineVersion, system].join('_')
}

function inspect(userAgent: string): Terminal {
  // `parseFloat` later shortens the version: "10.0" becomes 10, while "6.1" stays 6.1.
  const [, windows] = /Windows NT ([\d.]+)/.exec(userAgent) ?? []
  const [, mac] = /Mac OS X ([\d_]+)/.exec(userAgent) ?? []
  // Chrome's user agent also contains "AppleWebKit", so a Chrome version has to decide first;
  // WebKit is the answer only without one.
  const [, blink] = /Chrome\/([\d.]+)/.exec(userAgent) ?? []
  const [, webKit = ''] = /AppleWebKit\/([\d.]+)/.exec(userAgent) ?? []
  return {
    system: windows ? `Windows${parseFloat(windows)}` : mac ? `MacOS${mac.replaceAll('_', '.')}` : 'Linux',
    wordSize: /x86_64|x64|Win64|WOW64|Mac OS X/.test(userAgent) ? 'x64' : 'x32',
    ...(blink ? { engine: 'Blink', engineVersion: blink } : { engine: 'WebKit', engineVersion: webKit }),
  }
}
