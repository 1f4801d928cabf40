/**
 * Everything that the engine needs of the world outside it. The application hands a `Platform` to `init`; what
 * plain Node.js can do, `createPlatform` fills in.
 */
import type { ChildProcess } from 'node:child_process'
import type { Worker } from 'node:worker_threads'

export { NetworkFailure } from './transfer/NetworkFailure'

export interface Platform {
  /** The engine's folder, unless the settings name an `appDir`. */
  readonly userData: string
  /** The origin of the application's own pages: the only one that may read the fragment server. */
  readonly pageOrigin: string
  /** The open windows. */
  windows(): PlatformWindow[]
  /** Listens to the application's own pages. `senderId` is the window that sent `message`, whatever that says. */
  onRequest(channel: string, listener: (senderId: number, message: unknown) => void): void
  readonly http: HttpClient
  /** Gives the proxies for an address like an auto-config script: "DIRECT" or "PROXY host:port". */
  resolveProxy(address: string): Promise<string>
  /** Starts the fragment server in a process of its own, with a message channel. */
  startServer(): ChildProcess
  /** Starts the thread that reads manifests. */
  startReader(): Worker
  /** Starts the thread that writes fragments. */
  startWriter(): Worker
}

export interface PlatformWindow {
  readonly id: number
  /** Throws when the window is just being destroyed. */
  send(channel: string, message: unknown): void
}

export interface HttpClient {
  /** Follows redirects, and unpacks what comes packed. Rejects with a `NetworkFailure`. */
  request(address: string, options?: HttpRequest): Promise<HttpAnswer>
}

export interface HttpRequest {
  method?: 'GET' | 'HEAD'
  headers?: Record<string, string>
  /** The longest silence of the host, in milliseconds. A slow answer that keeps coming never runs into it. */
  timeout?: number
  /** How long a host that has answered before may be out of reach, in milliseconds. */
  outage?: number
  /** Allows only https, for redirections too: over http others could change the answer. */
  isSecure?: boolean
  signal?: AbortSignal
}

export interface HttpAnswer {
  status: number
  statusText: string
  headers: Record<string, string | string[] | undefined>
  body: HttpBody
  /** Such a body has no known length. It fails when it does not come to its own end. */
  wasPacked?: boolean
}

export interface HttpBody {
  /** True once the whole body has been read. */
  readonly hasEnded: boolean
  /** Since when its reader has got nothing, as `performance.now()` has it. */
  readonly silentSince: number
  /**
   * Resolves with all bytes received so far, once they are at least `size` or the body has ended; an empty list is the
   * end. After a failure it first gives what came before, then rejects with a `NetworkFailure`.
   */
  read(size: number): Promise<Buffer[]>
  /** Has the host stop sending, as soon as it can, until `resume`. */
  pause(): void
  resume(): void
  /** Aborts the rest of an answer that nobody reads to its end. */
  drop(): void
}
