/** Tells whether the sign-on session is valid, and ends it. */
import { nothing, Refusal, xml } from '../http/answer'
import { expectQuery } from '../http/call'
import type { Route } from '../http/router'
import { route } from '../http/router'
import type { Operator } from '../operator'
import { mailCookie } from './sign-on-page'
import { sessionCookie } from './sessions'

const document = (content: string, status: number) =>
  xml(
    `<DrelmResponse xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance" xsi:noNamespaceSchemaLocation="drelm.xsd">${content}</DrelmResponse>`,
    status,
  )

/**
 * Both refusals below share status 403, so the code in the body is what tells them apart.
 */
const turnedAway = (code: string, message: string) =>
  new Refusal(document(`<error><code>${code}</code><message>${message}</message></error>`, 403), message)

export function identityService({ sessions }: Operator): Route[] {
  return [
    route('GET', '/sso/identity/', (call) => {
      expectQuery(call, { serv: 'WNXSVC', info: 'sau', 'drelm-mco': /^MCO=[A-Z]{3}$/ })
      const account = sessions.accountOf(call)
      if (!account) throw turnedAway('1000', 'Identification requise')
      // The sign-on page opens a session for a blocked customer too, so it is here that he is
      // turned away, with a code other than that of a missing session.
      if (account.blocked) throw turnedAway('221', 'Compte bloqué')
      return document('<identifiers><ident name="sau" value="1"/></identifiers>', 200)
    }),

    route('GET', '/sso/logout', (call) => {
      sessions.end(call)
      const over = 'Expires=Thu, 01 Jan 1970 00:00:00 GMT'
      // A browser drops a cookie only if name and path match those it was set with, so each path
      // repeats the one used at sign-on.
      return {
        ...nothing(),
        headers: {
          'Set-Cookie': [`${mailCookie}=; ${over}; Path=/sso/page;`, `${sessionCookie}=; ${over}; Path=/`],
        },
      }
    }),
  ]
}
