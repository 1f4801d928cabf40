/** The control address: provokes what a real operator does on bad days, and shows what was asked of it. */
import { accounts } from '../accounts/accounts'
import { findFilm, listWorks } from '../catalogue/find-work'
import { libraries, orderAnew } from '../catalogue/orders'
import { badRequest, html, json, text } from '../http/answer'
import { jsonBody } from '../http/call'
import type { Fault, Faults } from '../http/faults'
import type { Journal } from '../http/journal'
import type { Route } from '../http/router'
import { route } from '../http/router'
import { madeUpTitle } from '../media'
import type { Remembered } from '../memory'
import type { Operator } from '../operator'
import type { Command } from './commands'
import { readCommand } from './commands'
import page from './page/page.html?raw'
import script from './page/page.js?raw'
import styles from './page/page.css?raw'
import type { Scenario } from './scenarios'
import { everyday } from './scenarios'

export interface OperatorState {
  scenario: Scenario
  faults: readonly Fault[]
  openPlaySessions: Remembered['playSessions']['open']
}

export function controlService(operator: Operator, faults: Faults, journal: Journal): Route[] {
  // A function rather than a value, because a change replaces `scenarios.now` by a new object. The
  // answer to a command must read it after the command has run.
  const state = (): OperatorState => ({
    scenario: operator.scenarios.now,
    faults: faults.list,
    openPlaySessions: operator.memory.data.playSessions.open,
  })
  return [
    route('GET', '/control/', () => html(page)),
    route('GET', '/control', () => ({
      status: 302,
      headers: { Location: '/control/' },
      body: new Uint8Array(),
    })),
    route('GET', '/control/page.css', () => text(styles, 'text/css')),
    route('GET', '/control/page.js', () => text(script, 'text/javascript')),
    /** What commands may name. */
    route('GET', '/control/choices', () =>
      json({
        customers: accounts.map(({ id, displayName, householdId }) => ({
          id,
          name: displayName,
          household: householdId,
        })),
        articles: listWorks(),
      }),
    ),
    route('GET', '/control/state', () => json(state())),
    route('GET', '/control/journal', (call) => {
      // Without the parameter the journal is given from its start. `after=abc` becomes NaN and is
      // refused.
      const after = Number(call.address.searchParams.get('after') ?? 0)
      if (Number.isNaN(after)) throw badRequest('"after" must be the number of an entry')
      return json(journal.after(after))
    }),
    route('POST', '/control/commands', (call) => {
      // The check throws before anything is touched, so a malformed command leaves the state as it
      // was.
      obey(readCommand(jsonBody(call)), operator, faults, journal)
      return json(state())
    }),
  ]
}

/**
 * Commands that name something unknown throw before their branch changes anything.
 */
function obey(command: Command, operator: Operator, faults: Faults, journal: Journal): void {
  const { memory, scenarios, sessions, tokens } = operator
  switch (command.type) {
    case 'scenario': {
      const changes = command.change.accounts ?? {}
      // A registration is remembered by household, apart from the scenario. Changing the account
      // alone would leave that entry in place, so it is taken out here as well.
      const unregistered = accounts
        .filter(({ id }) => changes[id]?.accountStatus === 'NOT_REGISTERED')
        .map(({ householdId }) => householdId)
      memory.change((data) => {
        data.registered = data.registered.filter((household) => !unregistered.includes(household))
      })
      return scenarios.change(command.change)
    }
    case 'fault':
      return faults.add(command.fault)
    case 'end-faults':
      return faults.clear()
    case 'expire-tokens':
      return tokens.expireAll()
    case 'end-sessions':
      return sessions.endAll()
    case 'order-anew': {
      const { household, article } = command
      // The household's first customer in the list decides which library is searched.
      // `scenarios.account` includes the changes made so far, so a customer switched to the small
      // library can order anew only what that one holds.
      const customer = accounts.find(({ householdId }) => householdId === household)
      const account = customer && scenarios.account(customer.id)
      const order = account && libraries[account.library].find((each) => each.article === article)
      if (!order) throw badRequest(`${household} has no order of ${article}`)
      return orderAnew(memory, household, order)
    }
    case 'provide-anew': {
      // `A2` gives 2. `S11` does not match, which gives NaN, so a season is not mistaken for the
      // film with its number.
      const film = findFilm(Number(/^A(\d+)$/.exec(command.article)?.[1]))
      if (!film) throw badRequest(`There is no film or episode ${command.article}`)
      const title = command.madeUp && madeUpTitle(command.madeUp)
      return memory.change(({ files }) => {
        // A film without an entry counts as revision 1, so the first command gives 2 and the next
        // 3. `title` is written each time: without `madeUp` it becomes undefined and an earlier
        // made-up title goes.
        files[film.number] = { revision: (files[film.number]?.revision ?? 1) + 1, title }
      })
    }
    case 'clear-journal':
      return journal.clear()
    case 'reset':
      // Assigning the shared constant is enough, because `Scenarios.change` builds new objects and
      // does not write into this one.
      scenarios.now = everyday
      faults.clear()
      journal.clear()
      tokens.expireAll()
      return memory.forget()
  }
}
