import { i18n } from '@/i18n'
import { frenchNumber } from './french'

const KIBI = 1024
const MEBI = 1024 ** 2
const GIBI = 1024 ** 3

/** A size for the user: "97,7 Ko". Kilobytes end at 100,000 bytes, a decimal number. */
export function convertToBytes(bytes: number): string {
  if (bytes < 100_000) return i18n.t('KYLOBYTES', { VALUE: rounded(bytes / KIBI, 10) })
  if (bytes < GIBI) return i18n.t('MEGABYTES', { VALUE: rounded(bytes / MEBI, 100) })
  return i18n.t('GIGABYTES', { VALUE: rounded(bytes / GIBI, 100) })
}

function rounded(value: number, precision: 10 | 100): string {
  return frenchNumber.format(Math.round(value * precision) / precision)
}
