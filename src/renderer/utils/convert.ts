import { i18n } from '@/i18n'
import { numberFormat } from './locale'

const KIBI = 1024
const MEBI = 1024 ** 2
const GIBI = 1024 ** 3

/** The number that a user reads, with its unit. Kilobytes end at 100,000 bytes, a decimal number. */
export function inUnit(bytes: number) {
  if (bytes < 100_000) return { unit: 'KYLOBYTES', value: rounded(bytes / KIBI, 10) } as const
  if (bytes < GIBI) return { unit: 'MEGABYTES', value: rounded(bytes / MEBI, 100) } as const
  return { unit: 'GIGABYTES', value: rounded(bytes / GIBI, 100) } as const
}

/** A size for the user: "97,7 Ko" in French. */
export function convertToBytes(bytes: number): string {
  const { unit, value } = inUnit(bytes)
  return i18n.t(unit, { VALUE: numberFormat.format(value) })
}

function rounded(value: number, precision: 10 | 100): number {
  return Math.round(value * precision) / precision
}
