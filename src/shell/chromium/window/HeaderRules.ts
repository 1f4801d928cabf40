import type { Protocol } from 'devtools-protocol'
import type { BrowsingSession } from '../../types'
import type { DevTools } from '../browser/devtools'
import { APP_ORIGIN } from '../protocol'

type Paused = Protocol.Fetch.RequestPausedEvent
type HeaderEntry = Protocol.Fetch.HeaderEntry
type Rewrite = Parameters<BrowsingSession['onBeforeSendHeaders']>[1]

/** The rewriting of the headers of requests, in every window. */
export class HeaderRules {
  private addresses: string[] = []
  private matches: (address: string) => boolean = () => false
  private rewrite: Rewrite = ({ headers }) => headers
  private readonly watchers = new Set<() => void>()

  set(patterns: string[], rewrite: Rewrite): void {
    this.addresses = patterns
    this.matches = matcherOf(patterns)
    this.rewrite = rewrite
    for (const watcher of this.watchers) watcher()
  }

  onChange(devTools: DevTools, watcher: () => void): void {
    this.watchers.add(watcher)
    devTools.once('disconnected', () => this.watchers.delete(watcher))
  }

  patterns(): Protocol.Fetch.RequestPattern[] {
    return this.addresses.flatMap((urlPattern) => [
      { urlPattern, requestStage: 'Request' },
      { urlPattern, requestStage: 'Response' },
    ])
  }

  /** The headers to send, when they are to change. */
  forRequest({ request }: Paused): HeaderEntry[] | undefined {
    const headers = this.rewritten(request)
    return headers && Object.entries(headers).map(([name, value]) => ({ name, value }))
  }

  /**
   * The answer to a preflight of the application's pages for a rewritten address. The server would not answer it:
   * rewritten requests seem to come from the server's own pages, which need no preflight.
   */
  allowing({ request }: Paused, pageOrigin: string): HeaderEntry[] | undefined {
    const asked = Object.entries(request.headers).map(([name, value]) => [name.toLowerCase(), value])
    const { 'access-control-request-method': method, 'access-control-request-headers': headers = '' } =
      Object.fromEntries(asked) as Record<string, string | undefined>
    if (request.method !== 'OPTIONS' || !method || pageOrigin !== APP_ORIGIN) return undefined
    if (!this.matches(request.url)) return undefined
    return [
      { name: 'access-control-allow-origin', value: pageOrigin },
      { name: 'access-control-allow-credentials', value: 'true' },
      { name: 'access-control-allow-methods', value: method },
      { name: 'access-control-allow-headers', value: headers },
      { name: 'access-control-max-age', value: '7200' },
    ]
  }

  /** The headers of an answer, in which the page's own origin is allowed in place of the one that the server saw. */
  forAnswer({ request, responseHeaders }: Paused, pageOrigin: string): HeaderEntry[] | undefined {
    const sent = pageOrigin === APP_ORIGIN ? this.rewritten(request) : undefined
    const sentOrigin = headerOf(Object.entries(sent ?? {}), 'origin')
    if (!responseHeaders || !sentOrigin) return undefined
    return responseHeaders.map(({ name, value }) =>
      name.toLowerCase() === 'access-control-allow-origin' && value === sentOrigin
        ? { name, value: pageOrigin }
        : { name, value },
    )
  }

  private rewritten({ url, headers }: Protocol.Network.Request): Record<string, string> | undefined {
    return this.matches(url) ? this.rewrite({ url, headers: { ...headers } }) : undefined
  }
}

const headerOf = (headers: [string, string][], wanted: string) =>
  headers.find(([name]) => name.toLowerCase() === wanted)?.[1]

function matcherOf(patterns: string[]): (address: string) => boolean {
  const tests = patterns.map((pattern) => {
    // A star in the host must not reach into the path, as in "https://other.example/x.operator.example/".
    const [, start = '', rest = ''] = /^([^/]*\/\/[^/]*)(.*)$/.exec(pattern) ?? [undefined, '', pattern]
    return new RegExp(
      `^${escape(start).replaceAll('*', '[^/?#]*')}${escape(rest).replaceAll('*', '.*')}$`,
      'i',
    )
  })
  return (address) => tests.some((test) => test.test(address))
}

const escape = (text: string) => text.replace(/[.+?^${}()|[\]\\]/g, '\\$&')
