/** What commands to the control address have changed. The changes end with the program. */
import { accounts } from '../accounts/accounts'
import type { Account } from '../accounts/accounts'
import type { LicencePolicy } from '../media'

export interface Scenario {
  /** Announced on every answer of the content and playback services. */
  maintenance: 'ALL_SERVICE' | 'PC_SERVICE' | null
  /** Takes the place of what the orders allow; `lasts` ends so many seconds after the request. */
  licence: LicencePolicy | { type: 'lasts'; seconds: number } | null
  /** Whether download information comes with a play session. */
  playSessions: boolean
  /** Articles that the platform no longer has. */
  withdrawn: readonly string[]
  /** Version that the update feed offers. */
  updateVersion: string
  /** Size of the made-up library. */
  hugeLibrary: { titles: number; categories: number }
  /** Changes to customers, by their id. */
  accounts: Readonly<Record<string, Partial<Account>>>
}

export const everyday: Scenario = {
  maintenance: null,
  licence: null,
  playSessions: true,
  withdrawn: [],
  updateVersion: '4.4.0',
  hugeLibrary: { titles: 5000, categories: 20 },
  accounts: {},
}

export class Scenarios {
  now: Scenario = everyday

  change(change: Partial<Scenario>): void {
    const changed = Object.entries(change.accounts ?? {}).map(([id, account]) => [
      id,
      { ...this.now.accounts[id], ...account },
    ])
    this.now = { ...this.now, ...change, accounts: { ...this.now.accounts, ...Object.fromEntries(changed) } }
  }

  account(id: string): Account | undefined {
    const account = accounts.find((each) => each.id === id)
    return account && { ...account, ...this.now.accounts[id] }
  }
}
