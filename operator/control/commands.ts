/** Everything that can be asked of the control address, and the check of what arrives there. */
import { accounts } from '../accounts/accounts'
import type { Account } from '../accounts/accounts'
import { badRequest } from '../http/answer'
import type { Fault, Outcome } from '../http/faults'
import { mostMadeUp } from '../media'
import type { Scenario } from './scenarios'

export type Command =
  /** Changes the scenario's fields that are given; a customer's changes add up. */
  | { type: 'scenario'; change: Partial<Scenario> }
  | { type: 'fault'; fault: Fault }
  /** Removes all faults. Answers that one of them holds back leave at once. */
  | { type: 'end-faults' }
  /** Tokens given until now count as expired. */
  | { type: 'expire-tokens' }
  /** Every sign-on cookie stops being valid. */
  | { type: 'end-sessions' }
  /** The household orders the article once more: the same title under a new ticket. */
  | { type: 'order-anew'; household: string; article: string }
  /** The film or episode gets another file and media id; `madeUp` makes it a clear title of that size. */
  | { type: 'provide-anew'; article: string; madeUp?: { fragments: number; bytes: number; seconds?: number } }
  | { type: 'clear-journal' }
  /** Everything as on the first day: scenario, faults, journal, sessions, registrations and orders. */
  | { type: 'reset' }

type Check = (value: unknown) => boolean

const text: Check = (value) => typeof value === 'string'
/** Fit for a header of an answer. */
const address: Check = (value) => typeof value === 'string' && /^[!-~]+$/.test(value)
const flag: Check = (value) => typeof value === 'boolean'
const count: Check = (value) => Number.isSafeInteger(value) && (value as number) >= 0
const within =
  (least: number, most: number): Check =>
  (value) =>
    count(value) && Number(value) >= least && Number(value) <= most
const either =
  (...values: unknown[]): Check =>
  (value) =>
    values.includes(value)
const maybe =
  (check: Check): Check =>
  (value) =>
    value === undefined || check(value)
const orNull =
  (check: Check): Check =>
  (value) =>
    value === null || check(value)
const record =
  (fields: Readonly<Record<string, Check>>): Check =>
  (value) =>
    typeof value === 'object' &&
    value !== null &&
    Object.keys(value).every((name) => Object.hasOwn(fields, name)) &&
    Object.entries(fields).every(([name, check]) => check((value as Record<string, unknown>)[name]))
/** A record of one of the kinds, which its `type` names. */
const oneOf =
  (kinds: Readonly<Record<string, Readonly<Record<string, Check>>>>): Check =>
  (value) => {
    const type = (value as { type?: unknown } | null)?.type
    return (
      typeof type === 'string' && Object.hasOwn(kinds, type) && record({ type: text, ...kinds[type] })(value)
    )
  }

const accountFields: Record<keyof Account, Check> = {
  id: either(undefined),
  displayName: text,
  email: text,
  about: text,
  householdId: text,
  application: text,
  // Also one that the application does not know.
  accountStatus: text,
  switchedInstanceCause: text,
  inAllowedCountry: flag,
  registrationRefused: flag,
  blocked: flag,
  library: either('complete', 'small', 'empty', 'huge'),
  catalogue: either('COMPOSITE', 'SIMPLE'),
}
const optional = (fields: Readonly<Record<string, Check>>) =>
  record(Object.fromEntries(Object.entries(fields).map(([name, check]) => [name, maybe(check)])))

const outcomes: Record<Outcome['type'], Record<string, Check>> = {
  refuse: {
    status: within(200, 599),
    code: maybe(count),
    message: maybe(text),
    headers: maybe((value) => typeof value === 'object' && Object.values(value ?? {}).every(text)),
  },
  page: { status: maybe(within(200, 599)) },
  redirect: { to: maybe(address) },
  drop: {},
  cut: { after: maybe(count) },
  forge: {},
  length: { value: orNull(count) },
}

const scenarioFields: Record<keyof Scenario, Check> = {
  maintenance: either(null, 'ALL_SERVICE', 'PC_SERVICE'),
  licence: orNull(
    oneOf({
      lasts: { seconds: count },
      usable: { until: orNull(count) },
      expired: { since: count },
      'output-restricted': {},
      refused: { status: within(400, 599), code: count, message: text },
    }),
  ),
  playSessions: flag,
  withdrawn: (value) => Array.isArray(value) && value.every(text),
  updateVersion: text,
  hugeLibrary: record({ titles: within(0, 100_000), categories: within(1, 1000) }),
  accounts: optional(Object.fromEntries(accounts.map(({ id }) => [id, optional(accountFields)]))),
}

const isCommand = oneOf({
  scenario: { change: optional(scenarioFields) },
  fault: {
    fault: record({
      address: text,
      method: maybe(text),
      times: maybe(count),
      delay: maybe(count),
      outcome: maybe(oneOf(outcomes)),
    }),
  },
  'end-faults': {},
  'expire-tokens': {},
  'end-sessions': {},
  'order-anew': { household: text, article: text },
  'provide-anew': {
    article: text,
    madeUp: maybe(
      record({
        fragments: within(1, mostMadeUp.fragments),
        bytes: within(1, mostMadeUp.bytes),
        seconds: maybe(within(1, mostMadeUp.seconds)),
      }),
    ),
  },
  'clear-journal': {},
  reset: {},
} satisfies Record<Command['type'], Record<string, Check>>)

export function readCommand(value: unknown): Command {
  if (!isCommand(value)) throw badRequest(`Not a command: ${JSON.stringify(value)}`)
  return value as Command
}
