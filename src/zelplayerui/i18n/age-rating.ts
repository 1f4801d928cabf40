import { CsaLevel } from '../enumerations'
import type { IconName } from '../icons'
import { t, type TextKey } from './index'

const ratings: Partial<Record<CsaLevel, [icon: IconName, text: TextKey]>> = {
  [CsaLevel.CSA10]: ['csa-10', 'CSA_10_TOOLTIP_LABEL'],
  [CsaLevel.CSA12]: ['csa-12', 'CSA_12_TOOLTIP_LABEL'],
  [CsaLevel.CSA16]: ['csa-16', 'CSA_16_TOOLTIP_LABEL'],
  [CsaLevel.CSA18]: ['csa-18', 'CSA_18_TOOLTIP_LABEL'],
}

/** Picture and words for the age from which a title may be seen; none for what everybody may see. */
export function ageRating(level: CsaLevel | undefined): { icon: IconName; text: string } | undefined {
  const [icon, text] = (level && ratings[level]) ?? []
  return icon && text && { icon, text: t(text) }
}
