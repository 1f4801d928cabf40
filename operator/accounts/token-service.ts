/*
 * Trades a valid sign-on session for a platform token, through a single route. Without a live
 * session it refuses with status 401 and gives no token.
 */
import { json, Refusal } from '../http/answer'
import { expectQuery } from '../http/call'
import type { Route } from '../http/router'
import { route } from '../http/router'
import type { Operator } from '../operator'

/** Exchanges the sign-on cookie for a platform token. */
export function tokenService({ sessions, tokens }: Operator): Route[] {
  return [
    route('GET', '/tvinit/token', (call) => {
      expectQuery(call, { rightNature: 'NATIVE', originId: '12U', rightType: 'INTERNET' })
      const account = sessions.accountOf(call)
      if (!account) throw new Refusal(json({ message: 'Not signed on' }, 401), 'no valid sign-on cookie')
      // A suspended customer gets a token all the same; the cause travels beside it in the claims.
      const { switchedInstanceCause } = account
      return json({ token: tokens.give(account), claims: { switchedInstanceCause } })
    }),
  ]
}
