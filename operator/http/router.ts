import type { Answer } from './answer'
import { badRequest, json, Refusal } from './answer'
import type { Call } from './call'

export type Method = 'GET' | 'POST' | 'DELETE'

type Names<Pattern extends string> = Pattern extends `${infer Segment}/${infer Rest}`
  ? Names<Segment> | Names<Rest>
  : Pattern extends `${':' | '*'}${infer Name}`
    ? Name
    : never

export interface Route {
  method: Method
  path: RegExp
  answer: (call: Call, params: Record<string, string>) => Answer | Promise<Answer>
}

/** An address such as `/images/:kind/*file`: `:name` stands for one segment, `*name` for the rest of the path. */
export function route<Pattern extends string>(
  method: Method,
  pattern: Pattern,
  answer: (call: Call, params: Record<Names<Pattern>, string>) => Answer | Promise<Answer>,
): Route {
  const source = pattern
    .replace(/[.]/g, '\\.')
    .replace(/:(\w+)/g, '(?<$1>[^/]+)')
    .replace(/\*(\w+)/g, '(?<$1>.+)')
  return { method, path: new RegExp(`^${source}$`), answer }
}

/** The answer of the first route that fits. A route for GET also serves HEAD, whose body the server leaves out. */
export function dispatch(routes: readonly Route[], call: Call): Answer | Promise<Answer> {
  const method = call.method === 'HEAD' ? 'GET' : call.method
  let known = false
  for (const { path, ...candidate } of routes) {
    const match = path.exec(call.address.pathname)
    if (!match) continue
    known = true
    if (candidate.method === method) return candidate.answer(call, decoded(match.groups ?? {}))
  }
  if (known) throw new Refusal(json({ message: 'Method not allowed' }, 405), `${method} is not served here`)
  throw new Refusal(json({ message: 'Not found' }, 404), 'no service has this address')
}

function decoded(params: Record<string, string>): Record<string, string> {
  try {
    return Object.fromEntries(Object.entries(params).map(([name, text]) => [name, decodeURIComponent(text)]))
  } catch {
    throw badRequest('The address is not properly encoded')
  }
}
