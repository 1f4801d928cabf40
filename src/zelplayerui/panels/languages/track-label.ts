import { AudioKind, MediaType, TextKind } from '../../enumerations'
import { capitalize, t } from '../../i18n'
import type { TrackInfo } from '../../types'

const french = new Intl.DisplayNames('fr', { type: 'language', fallback: 'none' })

/** By what a track's language is called in the lists. Streams write it in two or three letters. */
export function getLanguage({ lang, name, kind, mediaType }: TrackInfo): string {
  if (!lang) return t('LANGUAGE_UNKNOWN')
  if (name) return capitalize(name)
  if (mediaType === MediaType.Text && kind === TextKind.Captions) return t('LANGUAGE_HOH')
  if (mediaType === MediaType.Audio) {
    if (lang === 'qad' || kind === AudioKind.MainDesc) return t('LANGUAGE_FR_AUDIO_DESCRIPTION')
    if (lang === 'qaa') return t('LANGUAGE_FR_ORIGINAL_VERSION')
  }
  return capitalize(languageName(lang) ?? t('LANGUAGE_UNKNOWN'))
}

/** Only of a language that has a code of two letters, however it is written: "fre", "fra" and "fr" are all "français". */
function languageName(code: string): string | undefined {
  if (!/^[a-z]{2,3}$/i.test(code)) return undefined
  const [language = ''] = Intl.getCanonicalLocales(code)
  // The platform counts Tagalog as Filipino.
  return language.length === 2 || language === 'fil' ? french.of(language) : undefined
}
