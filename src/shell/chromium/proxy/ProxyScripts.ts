import type { Browser } from '../browser/Browser'
import { loadProxyScript } from './load-script'
import { runProxyScript } from './run-script'

/** Milliseconds after which a script is loaded again, since the machine may be in another network by then. */
const KEPT = 60_000

/** The auto-config scripts that the system names for its proxies. */
export class ProxyScripts {
  private readonly texts = new Map<string, Promise<string>>()

  constructor(
    private readonly browser: () => Promise<Browser>,
    /** The shell's script for pages. */
    private readonly functions: string,
    private readonly onFailure: (sentence: string, error: unknown) => void,
  ) {}

  /** Asks the script at an address. Gives nothing when the script can't be loaded or fails. */
  async ask(address: string, target: URL): Promise<string | undefined> {
    try {
      const script = { text: await this.load(address), functions: this.functions }
      return await runProxyScript(await this.browser(), script, target)
    } catch (error) {
      this.onFailure('The proxy settings have a script that does not help:', error)
      return undefined
    }
  }

  private load(address: string): Promise<string> {
    let text = this.texts.get(address)
    if (!text) {
      this.texts.set(address, (text = loadProxyScript(address)))
      setTimeout(() => this.texts.delete(address), KEPT).unref()
    }
    return text
  }
}
