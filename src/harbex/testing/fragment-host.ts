/** A host of manifests and fragments on this machine, with the faults of real ones. */
import { createServer, type IncomingHttpHeaders, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'

export type Fault =
  | { status: number }
  /** Closes the connection after half of what was asked for. */
  | { cut: true }
  | { contentLength: number | undefined }
  /** The first half, and says so. */
  | { part: true }
  | { redirect: string }
  /** A hotel's network answers in the host's place. */
  | { page: string }
  /** Packs the body, though nobody asked for that. */
  | { gzip: (body: Buffer) => Buffer; status?: 206 }
  /** Answers after so many milliseconds, or never. */
  | { delay: number }

/** How answers to requests for the rest of a fragment differ from good ones. Status 200 gives all of the fragment. */
export interface Rest {
  status?: number
  headers?: Record<string, string>
  /** The body is all of the fragment, and no length tells it. */
  isWhole?: boolean
}

export interface Visit {
  path: string
  headers: IncomingHttpHeaders
  start: number
  end?: number
}

/** Every path has a body of its own. */
export function bodyOf(path: string, size = 4000): Buffer {
  return Buffer.alloc(size, `${path} `)
}

export async function startFragmentHost() {
  const faults = new Map<string, { fault: Fault; times: number }>()
  const visits: Visit[] = []
  let fragmentSize = 4000
  let pause = 0
  let rest: Rest = {}

  const server = createServer((request, response) => {
    const path = request.url ?? ''
    const visit: Visit = { path, headers: request.headers, start: performance.now() }
    visits.push(visit)
    response.on('close', () => (visit.end = performance.now()))
    const planned = faults.get(path)
    const body = begin(response, bodyOf(path, fragmentSize), request.headers.range)
    if (planned && planned.times-- > 0) return misbehave(response, body, planned.fault)
    setTimeout(() => response.end(body), pause)
  })

  /** Sets status and headers, and gives the body: what was asked for. */
  function begin(response: ServerResponse, whole: Buffer, range = ''): Buffer {
    const [, start] = (rest.status !== 200 && /^bytes=(\d+)-/.exec(range)) || []
    const body = whole.subarray(rest.isWhole ? 0 : Number(start ?? 0))
    response.setHeaders(
      new Map(
        Object.entries({
          'accept-ranges': rest.status === 200 ? 'none' : 'bytes',
          etag: '"1"',
          'content-length': body.length,
        }),
      ),
    )
    if (start === undefined) return body
    response.statusCode = rest.status ?? 206
    response.setHeader('content-range', `bytes ${start}-${whole.length - 1}/${whole.length}`)
    response.setHeaders(new Map(Object.entries(rest.headers ?? {})))
    if (rest.isWhole) response.removeHeader('content-length')
    return body
  }

  function misbehave(response: ServerResponse, body: Buffer, fault: Fault): void {
    if ('gzip' in fault) {
      const packed = fault.gzip(body)
      const headers = { 'content-length': packed.length, 'content-encoding': 'gzip' }
      return void response.writeHead(fault.status ?? 200, headers).end(packed)
    }
    if ('status' in fault) return void response.writeHead(fault.status, { 'content-length': 2 }).end('no')
    if ('redirect' in fault) {
      return void response.writeHead(302, { 'content-length': 0, location: fault.redirect }).end()
    }
    if ('page' in fault) {
      const headers = { 'content-type': 'text/html; charset=utf-8', 'content-length': fault.page.length }
      return void response.writeHead(200, headers).end(fault.page)
    }
    if ('delay' in fault) return void setTimeout(() => response.end(body), fault.delay)
    if ('cut' in fault) {
      return void response.write(body.subarray(0, body.length / 2), () => response.destroy())
    }
    if ('part' in fault) {
      const half = body.subarray(0, body.length / 2)
      const range = `bytes 0-${half.length - 1}/${body.length}`
      return void response.writeHead(206, { 'content-length': half.length, 'content-range': range }).end(half)
    }
    if (fault.contentLength === undefined) response.removeHeader('content-length')
    else response.setHeader('content-length', fault.contentLength)
    response.strictContentLength = false
    response.end(fault.contentLength === 0 ? undefined : body)
  }

  const listen = (port: number) =>
    new Promise<void>((resolve) => server.listen(port, '127.0.0.1', () => resolve()))
  await listen(0)
  const { port } = server.address() as AddressInfo

  return {
    origin: `http://127.0.0.1:${port}`,
    visits,
    /** The next requests for a path go wrong; all of them when no number is given. */
    plan: (path: string, fault: Fault, times = Infinity) => void faults.set(path, { fault, times }),
    heal: () => faults.clear(),
    /** Every answer takes so many milliseconds, and fragments have so many bytes. */
    serve: (options: { pause?: number; size?: number; rest?: Rest }) => {
      rest = options.rest ?? rest
      pause = options.pause ?? pause
      fragmentSize = options.size ?? fragmentSize
    },
    /** The greatest number of requests that were open at one time. */
    mostAtOnce: () =>
      Math.max(
        0,
        ...visits.map(
          ({ start }) =>
            visits.filter((other) => other.start <= start && (other.end ?? Infinity) > start).length,
        ),
      ),
    stop: () =>
      new Promise<void>((resolve) => {
        server.closeAllConnections()
        server.close(() => resolve())
      }),
    restart: () => listen(port),
  }
}

export type FragmentHost = Awaited<ReturnType<typeof startFragmentHost>>
