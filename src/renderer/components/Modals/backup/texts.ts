/*
 * Builds the French texts that tell how many files are selected and how their size compares with
 * the space available, with articles and endings fitted to the numbers.
 */
import { i18n } from '@/i18n'
import { convertToBytes, inUnit } from '@/renderer/utils/convert'
import { plural } from '@/renderer/utils/french'

export function selectedFiles(count: number): string {
  return `${count} ${i18n.t('DIGITAL_COPY_BACKUP_SELECTION_SELECTED_FILES', { S: plural(count) })}`
}

/** Sizes in bytes. */
export function sizeEstimate(count: number, download: number, available: number): string {
  // As usual in French, 0 and 1 take the singular: "des" and "les" begin at 2.
  const several = count > 1
  return i18n.t('DIGITAL_COPY_BACKUP_SELECTION_SIZE_ESTIMATION', {
    OF: several ? 'des' : 'du',
    THE: several ? 'les' : 'la',
    S: plural(count),
    SIZES: inUnit(available).value >= 2 ? 's' : '',
    DOWNLOAD_FILES_SIZE: convertToBytes(download),
    AVAILABLE_SIZE: convertToBytes(available),
  })
}
