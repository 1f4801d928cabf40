import { CsaLevel } from '../enumerations'
import type { IconName } from '../icons'
import { t } from './index'

const ratings: Partial<Record<CsaLevel, { icon: IconName; text: string }>> = {
  [CsaLevel.CSA10]: { icon: 'csa-10', text: t('CSA_10_TOOLTIP_LABEL') },
  [CsaLevel.CSA12]: { icon: 'csa-12', text: t('CSA_12_TOOLTIP_LABEL') },
  [CsaLevel.CSA16]: { icon: 'csa-16', text: t('CSA_16_TOOLTIP_LABEL') },
  [CsaLevel.CSA18]: { icon: 'csa-18', text: t('CSA_18_TOOLTIP_LABEL') },
}

/** Picture and words for the age from which a title may be seen; none for what everybody may see. */
export const ageRating = (level: CsaLevel | undefined) => (level === undefined ? undefined : ratings[level])
