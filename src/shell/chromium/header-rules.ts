import type { Protocol } from 'devtools-protocol'
import type { BrowsingSession, HeaderEntry } from '../types'
import type { DevTools } from './devtools'
import { APP_ORIGIN } from './protocol'

type Paused = Protocol.Fetch.RequestPausedEvent
type RequestRewrite = Parameters<BrowsingSession['onBeforeSendHeaders']>[1]
type AnswerRewrite = Parameters<BrowsingSession['onHeadersReceived']>[1]

interface Rule<Rewrite> {
  patterns: string[]
  matches: (address: string) => boolean
  rewrite: Rewrite
}

/** The rewriting of headers, in every window. */
export class HeaderRules {
  private request: Rule<NonNullable<RequestRewrite>> | undefined
  private answer: Rule<NonNullable<AnswerRewrite>> | undefined
  private readonly watchers = new Set<() => void>()

  setForRequests(patterns: string[], rewrite: RequestRewrite): void {
    this.request = rewrite && ruleOf(patterns, rewrite)
    this.changed()
  }

  setForAnswers(patterns: string[], rewrite: AnswerRewrite): void {
    this.answer = rewrite && ruleOf(patterns, rewrite)
    this.changed()
  }

  onChange(devTools: DevTools, watcher: () => void): void {
    this.watchers.add(watcher)
    devTools.once('disconnected', () => this.watchers.delete(watcher))
  }

  patterns(): Protocol.Fetch.RequestPattern[] {
    const sent = this.request?.patterns ?? []
    const answered = [...new Set([...sent, ...(this.answer?.patterns ?? [])])]
    return [
      ...sent.map((urlPattern) => ({ urlPattern, requestStage: 'Request' as const })),
      ...answered.map((urlPattern) => ({ urlPattern, requestStage: 'Response' as const })),
    ]
  }

  /** The headers to send, when they are to change. */
  forRequest({ request }: Paused): HeaderEntry[] | undefined {
    const headers = this.rewritten(request)
    return headers && Object.entries(headers).map(([name, value]) => ({ name, value }))
  }

  /**
   * The answer to the browser's question whether a page of the application may send such a request. One that leaves
   * under another origin is allowed here: a server that takes it for a request of its own pages has no answer to that.
   */
  allowing({ request }: Paused, pageOrigin: string): HeaderEntry[] | undefined {
    const asked = Object.entries(request.headers).map(([name, value]) => [name.toLowerCase(), value])
    const { 'access-control-request-method': method, 'access-control-request-headers': headers = '' } =
      Object.fromEntries(asked) as Record<string, string | undefined>
    if (request.method !== 'OPTIONS' || !method || pageOrigin !== APP_ORIGIN) return undefined
    if (!this.request?.matches(request.url)) return undefined
    return [
      { name: 'access-control-allow-origin', value: pageOrigin },
      { name: 'access-control-allow-credentials', value: 'true' },
      { name: 'access-control-allow-methods', value: method },
      { name: 'access-control-allow-headers', value: headers },
      { name: 'access-control-max-age', value: '7200' },
    ]
  }

  /** The headers of an answer, when they are to change. */
  forAnswer({ request, responseHeaders }: Paused, pageOrigin: string): HeaderEntry[] | undefined {
    const rewriting = this.answer?.matches(request.url) ? this.answer.rewrite : undefined
    const sent = pageOrigin === APP_ORIGIN ? this.rewritten(request) : undefined
    const sentOrigin = headerOf(Object.entries(sent ?? {}), 'origin')
    if (!responseHeaders || (!rewriting && !sentOrigin)) return undefined
    const headers = rewriting ? rewriting({ url: request.url, headers: responseHeaders }) : responseHeaders
    // The server allows the origin that it was told; the browser compares with the page's real one.
    return headers.map(({ name, value }) =>
      name.toLowerCase() === 'access-control-allow-origin' && value === sentOrigin
        ? { name, value: pageOrigin }
        : { name, value },
    )
  }

  private rewritten({ url, headers }: Protocol.Network.Request): Record<string, string> | undefined {
    return this.request?.matches(url) ? this.request.rewrite({ url, headers: { ...headers } }) : undefined
  }

  private changed(): void {
    for (const watcher of this.watchers) watcher()
  }
}

const headerOf = (headers: [string, string][], wanted: string) =>
  headers.find(([name]) => name.toLowerCase() === wanted)?.[1]

function ruleOf<Rewrite>(patterns: string[], rewrite: Rewrite): Rule<Rewrite> {
  const tests = patterns.map((pattern) => {
    // A star in the host must not reach into the path: "https://other.example/x.operator.example/" is another's.
    const [, start = '', rest = ''] = /^([^/]*\/\/[^/]*)(.*)$/.exec(pattern) ?? [undefined, '', pattern]
    return new RegExp(
      `^${escape(start).replaceAll('*', '[^/?#]*')}${escape(rest).replaceAll('*', '.*')}$`,
      'i',
    )
  })
  return { patterns, matches: (address) => tests.some((test) => test.test(address)), rewrite }
}

const escape = (text: string) => text.replace(/[.+?^${}()|[\]\\]/g, '\\$&')
