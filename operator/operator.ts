import type { Sessions } from './accounts/sessions'
import type { Tokens } from './accounts/tokens'
import type { Scenarios } from './control/scenarios'
import type { Memory } from './memory'

/** What the services share. */
export interface Operator {
  /** Base of the operator's addresses, without a slash at its end. */
  address: () => string
  /** Of the application's links. */
  scheme: string
  memory: Memory
  scenarios: Scenarios
  sessions: Sessions
  tokens: Tokens
}
