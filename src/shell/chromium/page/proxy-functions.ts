import { NAME_SERVICE } from '../protocol'

/** What a proxy auto-config script may call, by the names and with the arguments that all browsers know. */
export function proxyFunctions(dnsResolve: (host: string) => string | null, ownAddress: string) {
  return {
    dnsResolve,
    myIpAddress: () => ownAddress,
    isResolvable: (host: string) => dnsResolve(host) !== null,
    isInNet(host: string, pattern: string, mask: string) {
      const address = toNumber(host) ?? toNumber(dnsResolve(host) ?? '')
      const [net, bits] = [toNumber(pattern) ?? 0, toNumber(mask) ?? 0]
      return address !== undefined && (address & bits) === (net & bits)
    },

    isPlainHostName: (host: string) => !/[.:]/.test(host),
    dnsDomainIs: (host: string, domain: string) => host.endsWith(domain),
    dnsDomainLevels: (host: string) => host.split('.').length - 1,
    localHostOrDomainIs: (host: string, name: string) => host === name || name.startsWith(`${host}.`),
    shExpMatch(text: string, pattern: string) {
      const expression = pattern
        .replace(/[\\^$.+()|[\]{}]/g, '\\$&')
        .replace(/\*/g, '.*')
        .replace(/\?/g, '.')
      return new RegExp(`^${expression}$`, 's').test(text)
    },

    /** `("MON")`, `("FRI", "MON")`. */
    weekdayRange: (...limits: Limit[]) =>
      isWithin(limits, ([name], now) => [[WEEKDAYS.indexOf(String(name)), now.getDay()]]),
    /** `(24)`, `("JAN", "MAR")`, `(1, "JUN", 2027, 15, "AUG", 2027)`. */
    dateRange: (...limits: Limit[]) =>
      isWithin(limits, (limit, now) => [
        [limit.find((part) => Number(part) > 31), now.getFullYear()],
        [limit.map((part) => MONTHS.indexOf(String(part))).find((month) => month >= 0), now.getMonth()],
        [limit.find((part) => Number(part) <= 31), now.getDate()],
      ]),
    /** `(9)`, `(9, 17)`, `(8, 30, 17, 0)`, `(8, 30, 0, 17, 0, 0)`. */
    timeRange: (...limits: Limit[]) =>
      isWithin(limits, ([hour, minute, second], now) => [
        [hour, now.getHours()],
        [minute, now.getMinutes()],
        [second, now.getSeconds()],
      ]),

    /** Does nothing, since no window shows this page. */
    alert: () => undefined,
  }
}

type Limit = string | number
/** Gives a limit's parts, the greatest unit first, each with the clock's value. A missing part is `undefined`. */
type ReadLimit = (limit: Limit[], now: Date) => [part: Limit | undefined, now: number][]

const WEEKDAYS = ['SUN', 'MON', 'TUE', 'WED', 'THU', 'FRI', 'SAT']
const MONTHS = ['JAN', 'FEB', 'MAR', 'APR', 'MAY', 'JUN', 'JUL', 'AUG', 'SEP', 'OCT', 'NOV', 'DEC']

/** Whether the clock is at the one given limit, or between two, which can go round: `("FRI", "MON")`. */
function isWithin(given: Limit[], read: ReadLimit): boolean {
  const now = new Date()
  const isUniversal = given.at(-1) === 'GMT'
  if (isUniversal) now.setMinutes(now.getMinutes() + now.getTimezoneOffset())
  const parts = isUniversal ? given.slice(0, -1) : given

  const half = Math.ceil(parts.length / 2)
  const [first = [], last = []] = [parts.slice(0, half), parts.slice(-half)].map((limit) =>
    read(limit, now).filter(([part]) => part !== undefined),
  )
  const [from, to] = [first, last].map((limit) => inOrder(limit.map(([part]) => part))) as [string, string]
  const current = inOrder(first.map(([, value]) => value))
  return from <= to ? from <= current && current <= to : from <= current || current <= to
}

/** Joins numbers to a text, so that comparing two texts compares their numbers one by one. */
const inOrder = (numbers: unknown[]) => numbers.map((number) => String(number).padStart(4, '0')).join()

function toNumber(address: string): number | undefined {
  if (!/^\d+(\.\d+){3}$/.test(address)) return undefined
  return address.split('.').reduce((number, part) => (number << 8) | Number(part), 0)
}

/** Gives the host's IPv4 address, or nothing when it has none. The page stands still meanwhile. */
export function lookUpName(host: string): string | null {
  const request = new XMLHttpRequest()
  request.open('GET', NAME_SERVICE + encodeURIComponent(host), false)
  request.send()
  return request.responseText || null
}
