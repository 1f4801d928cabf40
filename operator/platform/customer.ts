/** Who a platform request comes from, and whether the platform serves him. */
import type { Account } from '../accounts/accounts'
import type { Call } from '../http/call'
import type { Operator } from '../operator'
import { refusal } from './refusals'

/** The owner of the token that came with the request. */
export function customerOf({ tokens, scenarios }: Operator, call: Call): Account {
  const header = call.headers.tv_token
  if (typeof header !== 'string' || !header.startsWith('Bearer ')) {
    throw refusal('notAuthenticated', 'no header tv_token with a bearer token')
  }
  const token = tokens.read(header.slice('Bearer '.length))
  const account = token && scenarios.account(token.account)
  if (!account) throw refusal('notAuthenticated', 'unknown token')
  if (token.expired) throw refusal('tokenExpired', 'the token is no longer valid')
  return account
}

/** The account's status, with the registration that may have happened since. */
export function statusOf({ memory }: Operator, account: Account): Account['accountStatus'] {
  const registered = memory.data.registered.includes(account.householdId)
  return registered && account.accountStatus === 'NOT_REGISTERED' ? 'REGISTERED' : account.accountStatus
}

/** The same as `customerOf`, for what only a customer in good standing may ask. */
export function servedCustomerOf(operator: Operator, call: Call): Account {
  const account = customerOf(operator, call)
  const status = statusOf(operator, account)
  if (status === 'NOT_REGISTERED') throw refusal('userNotFound', 'the household has no registered terminal')
  if (status !== 'REGISTERED' || /^suspended$/i.test(account.switchedInstanceCause)) {
    throw refusal('userNotSupported', `the account of ${account.displayName} is closed`)
  }
  if (!account.inAllowedCountry) throw refusal('outsideCountry', 'the request comes from another country')
  return account
}
