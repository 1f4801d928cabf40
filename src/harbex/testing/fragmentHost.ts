/** A host of manifests and fragments on this machine, with the faults of real ones. */
import { createServer, type IncomingHttpHeaders, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'

export type Fault =
  | { status: number }
  /** Closes the connection after half of the body. */
  | { cut: true }
  | { contentLength: number | undefined }
  | { redirect: string }
  /** Answers after so many milliseconds, or never. */
  | { delay: number }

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

  const server = createServer((request, response) => {
    const path = request.url ?? ''
    const visit: Visit = { path, headers: request.headers, start: performance.now() }
    visits.push(visit)
    response.on('close', () => (visit.end = performance.now()))
    const planned = faults.get(path)
    if (planned && planned.times-- > 0) return misbehave(response, path, planned.fault)
    setTimeout(() => answer(response, path), pause)
  })

  function answer(response: ServerResponse, path: string): void {
    const body = bodyOf(path, fragmentSize)
    response.writeHead(200, { 'content-length': body.length, 'accept-ranges': 'none' })
    response.end(body)
  }

  function misbehave(response: ServerResponse, path: string, fault: Fault): void {
    const body = bodyOf(path, fragmentSize)
    if ('status' in fault) return void response.writeHead(fault.status).end('no')
    if ('redirect' in fault) return void response.writeHead(302, { location: fault.redirect }).end()
    if ('delay' in fault) return void setTimeout(() => answer(response, path), fault.delay)
    if ('cut' in fault) {
      response.writeHead(200, { 'content-length': body.length })
      response.write(body.subarray(0, body.length / 2), () => response.destroy())
      return
    }
    if (fault.contentLength === undefined) response.flushHeaders()
    else response.setHeader('content-length', fault.contentLength)
    response.strictContentLength = false
    response.end(body)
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
    serve: (options: { pause?: number; size?: number }) => {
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
