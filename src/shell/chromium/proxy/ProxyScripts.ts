import type { Browser } from '../browser/Browser'
import { loadProxyScript } from './load-script'
import { runProxyScript } from './run-script'

/** Milliseconds for which a script, or that there is none, holds. The machine may be in another network then. */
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

  /** Gives the answer of the script at an address. One that can't be had or fails is as good as none. */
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
