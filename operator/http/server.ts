import type { IncomingMessage, ServerResponse } from 'node:http'
import { createServer } from 'node:https'
import type { Server } from 'node:https'
import type { Answer } from './answer'
import { json, Refusal } from './answer'
import type { Call } from './call'
import { readCall } from './call'
import { preflightHeaders, sharingHeaders } from './cross-origin'
import type { Faults } from './faults'
import { replacement, send } from './faults'
import type { Journal, JournalEntry } from './journal'
import type { Route } from './router'
import { dispatch } from './router'

export interface ServiceHost {
  journal: Journal
  faults: Faults
  routes: readonly Route[]
  /** Routes below `/control`: never disturbed, never in the journal. */
  controlRoutes: readonly Route[]
  /** Headers that the present scenario adds to the answers of an address. */
  announce: (path: string) => Record<string, string>
  /** What the journal should say about a request as it came. */
  inspect: (call: Call) => string[]
}

/** Serves `host` over TLS. `base` gives the server's own address once it listens. */
export function createService(
  tls: { key: string; cert: string },
  host: ServiceHost,
  base: () => string,
): Server {
  return createServer({ ...tls, keepAliveTimeout: 60_000 }, (request, response) => {
    // `serve` fails when the client goes away.
    serve(request, response, host, base()).catch(() => response.destroy())
  })
}

async function serve(request: IncomingMessage, response: ServerResponse, host: ServiceHost, base: string) {
  if (request.method === 'OPTIONS') return void response.writeHead(204, preflightHeaders).end()
  const call = await readCall(request, base)
  if (call.address.pathname.startsWith('/control')) {
    // A page of another origin must not steer the services through the user's browser.
    const foreign =
      call.headers.origin !== undefined && call.headers.origin !== `https://${call.headers.host}`
    const answer = foreign ? json({ message: 'Wrong origin' }, 403) : await answerOf(host.controlRoutes, call)
    return send(response, answer)
  }

  const entry = host.journal.begin(call)
  entry.remarks.push(...host.inspect(call))
  response.once('close', () => (entry.endedAt = Date.now()))
  const fault = host.faults.meet(call)
  if (fault) entry.remarks.push(`disturbed: ${JSON.stringify({ delay: fault.delay, ...fault.outcome })}`)
  if (fault?.delay) await host.faults.hold(fault.delay)

  const answer = replacement(fault?.outcome, call) ?? (await answerOf(host.routes, call, entry))
  const headers = { ...answer.headers, ...sharingHeaders, ...host.announce(call.address.pathname) }
  if (fault?.outcome?.type !== 'drop') entry.status = answer.status
  send(response, { ...answer, headers }, fault?.outcome)
}

async function answerOf(routes: readonly Route[], call: Call, entry?: JournalEntry): Promise<Answer> {
  try {
    return await dispatch(routes, call)
  } catch (error) {
    if (error instanceof Refusal) {
      entry?.remarks.push(`refused: ${error.message}`)
      return error.answer
    }
    console.error(`${call.method} ${call.address.pathname}`, error)
    entry?.remarks.push(`failed: ${String(error)}`)
    return json({ message: 'Internal error' }, 500)
  }
}
