/** Where the application reports to: audience measurement, its user identifier, and playback metrics. */
import { createHash } from 'node:crypto'
import { badRequest, json, nothing, Refusal } from './http/answer'
import type { Call } from './http/call'
import { expectQuery, jsonBody } from './http/call'
import type { Route } from './http/router'
import { route } from './http/router'
import type { Operator } from './operator'

const largestBatch = 20

/**
 * The reporting routes check the form of what arrives and then answer with nothing; no report is
 * stored here. `hits` has already refused a malformed hit before its callers count them.
 */
export function reports({ sessions }: Operator): Route[] {
  return [
    route('POST', '/analytics/collect', (call) => {
      if (hits(call).length !== 1) throw badRequest('One hit was expected')
      return nothing()
    }),

    route('POST', '/analytics/batch', (call) => {
      const batch = hits(call)
      // Twenty hits pass, twenty-one are refused.
      if (batch.length > largestBatch) throw badRequest(`${batch.length} hits in one batch`)
      if (!batch.every((hit) => hit.has('uid') && hit.has('qt'))) throw badRequest('A hit lacks uid or qt')
      return nothing()
    }),

    route('GET', '/gid', (call) => {
      expectQuery(call, { sig: /^[0-9a-f]{64}$/i })
      const account = sessions.accountOf(call)
      if (!account) throw new Refusal(json({ message: 'Not signed on' }, 401), 'no valid sign-on cookie')
      return json({ USER_EXTERNAL_ID_HASH: createHash('sha256').update(account.email).digest('hex') })
    }),

    route('POST', '/metrics', (call) => {
      const record = jsonBody(call)
      const sound = Array.isArray(record) && record.length === 3 && typeof record[0] === 'number'
      // `sound` is tested first, because a body such as `null` has no element 1 to read. `[5,
      // "/has/x", {}]` passes.
      if (!sound || !String(record[1]).startsWith('/has/')) throw badRequest('Not a metrics record')
      return nothing()
    }),
  ]
}

/** The hits of a body, one a line. */
function hits(call: Call): URLSearchParams[] {
  // Compares only the beginning, as a charset may follow the type. A request without the header is
  // refused too.
  if (!call.headers['content-type']?.startsWith('application/x-www-form-urlencoded')) {
    throw badRequest('Hits must be sent as application/x-www-form-urlencoded')
  }
  // An empty body still gives one hit, without `v`, and so does a line break at the end; the loop
  // below refuses both.
  const list = call.body
    .toString()
    .split('\n')
    .map((line) => new URLSearchParams(line))
  for (const hit of list) {
    if (hit.get('v') !== '1' || !hit.get('t') || !hit.has('tid') || !(hit.has('uid') || hit.has('cid'))) {
      throw badRequest('A hit lacks v, t, tid or its user')
    }
  }
  return list
}
