/** Who ordered what: the ready-made libraries, and the dates and tickets that their orders have today. */
import type { Account } from '../accounts/accounts'
import type { Memory } from '../memory'

export interface Order {
  /** Id of a film, a pack or a season. */
  article: string
  usage: 'SELL' | 'RENT'
  quality: 'SD' | 'HD' | '4K'
  /** Days between the order and the operator's first start. */
  age: number
  /** Hours from that start in which it can be watched; a rental always has them. */
  hours?: number
  gift?: boolean
  /** Numbers of the episodes in their season; without it the whole season. */
  episodes?: readonly number[]
  /** Devices that may have it. */
  terminals?: readonly string[]
  /** Tells the orders of one article apart. */
  copy?: number
}

/** An order as the platform reports it. */
export interface LiveOrder extends Omit<Order, 'age' | 'hours' | 'copy'> {
  ticketId: string
  /** Milliseconds since the epoch. */
  orderedDate: number
  maxWatchingDate?: number
}

const hour = 3_600_000
const day = 24 * hour

const bought = (article: string, age: number, more: Partial<Order> = {}): Order => ({
  article,
  usage: 'SELL',
  quality: 'HD',
  age,
  ...more,
})
const rented = (article: string, hours: number, more: Partial<Order> = {}): Order => ({
  article,
  usage: 'RENT',
  quality: 'HD',
  age: 1,
  hours,
  ...more,
})

const complete: readonly Order[] = [
  rented('A1', 5 * 24),
  bought('A2', 40),
  // Can be watched longer than its licence lasts, so that a renewal is seen.
  bought('A3', 75, { hours: 400 * 24 }),
  bought('A4', 210),
  rented('A5', 20),
  bought('A6', 320, { quality: 'SD' }),
  bought('A7', 95),
  bought('A8', 12, { quality: '4K' }),
  // One film under two tickets.
  bought('A9', 500, { quality: 'SD' }),
  rented('A9', 44, { copy: 2 }),
  bought('A10', 260),
  rented('A11', 0.9),
  bought('A12', 9, { gift: true }),
  bought('A13', 3, { quality: '4K' }),
  rented('A14', 30),
  bought('A15', 130),
  bought('A18', 700, { quality: 'SD' }),
  bought('A19', 60, { terminals: ['STB'] }),
  rented('A20', 6 * 24, { gift: true }),
  bought('PK1', 22),
  bought('S11', 48, { quality: 'SD' }),
  bought('S21', 150, { episodes: [1, 2] }),
  rented('S21', 44, { episodes: [3], copy: 2 }),
  bought('S22', 35, { episodes: [1, 2] }),
  bought('S31', 17, { gift: true }),
  bought('A31', 14),
  bought('A32', 31, { gift: true }),
  bought('A33', 190),
  rented('A34', 3 * 24),
  bought('A35', 5),
  bought('A36', 410, { quality: 'SD' }),
  bought('A41', 88),
  bought('A42', 240),
  rented('A43', 36),
  bought('A44', 365, { quality: 'SD' }),
  bought('A45', 2, { quality: '4K' }),
]

const small: readonly Order[] = [rented('A1', 5 * 24), bought('A2', 40), bought('A13', 3), bought('S11', 48)]

export const libraries: Readonly<Record<Account['library'], readonly Order[]>> = {
  complete,
  small,
  empty: [],
  // Made up on demand, order by order.
  huge: [],
}

const key = (household: string, order: Order) => `${household}/${order.article}-${order.copy ?? 1}`

export function liveOrder(memory: Memory, household: string, order: Order): LiveOrder {
  const anew = memory.data.orders[key(household, order)]
  const since = anew?.since ?? memory.data.firstStart
  const { age, hours, copy = 1, ...rest } = order
  const numbers = [copy > 1 && `c${copy}`, anew && `n${anew.issue}`].filter(Boolean)
  return {
    ...rest,
    ticketId: [`T${household.slice(2)}`, order.article, ...numbers].join('-'),
    orderedDate: anew ? since : since - age * day,
    maxWatchingDate: hours && since + hours * hour,
  }
}

/** The customer orders an article once more: the same title under a new ticket. */
export function orderAnew(memory: Memory, household: string, order: Order): void {
  memory.change(({ orders }) => {
    const name = key(household, order)
    orders[name] = { issue: (orders[name]?.issue ?? 1) + 1, since: Date.now() }
  })
}

/** Rents again what is over, so that every day there is something to try. */
export function renewRentals(
  memory: Memory,
  households: readonly Pick<Account, 'householdId' | 'library'>[],
): void {
  for (const { householdId, library } of households) {
    for (const order of libraries[library]) {
      const { usage, maxWatchingDate = Infinity } = liveOrder(memory, householdId, order)
      if (usage === 'RENT' && maxWatchingDate < Date.now()) orderAnew(memory, householdId, order)
    }
  }
}
