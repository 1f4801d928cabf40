import { AudioKind, MediaType, TextKind } from '../../enumerations'
import { capitalize, t } from '../../i18n'
import type { TrackInfo } from '../../types'

const french = new Intl.DisplayNames('fr', { type: 'language', fallback: 'none' })

/** The name of a track's language in the lists. Streams write the language in two or three letters. */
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

/** Knows languages that have a two-letter code, under all of their codes: "fre", "fra" and "fr" are "français". */
function languageName(code: string): string | undefined {
  if (!/^[a-z]{2,3}$/i.test(code)) return undefined
  const [language = ''] = Intl.getCanonicalLocales(code)
  // `getCanonicalLocales` turns Tagalog ("tl") into Filipino ("fil").
  return language.length === 2 || language === 'fil' ? french.of(language) : undefined
}
