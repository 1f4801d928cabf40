/** "fre", "fra" and "fr" are one language; "qaa" and other private ones are themselves. */
export function isSameLanguage(one: string, other: string): boolean {
  return canonical(one) === canonical(other)
}

function canonical(language: string): string {
  try {
    return Intl.getCanonicalLocales(language)[0] ?? ''
  } catch {
    return language.toLowerCase()
  }
}

const DECLARED = 'declaredLang'

/** dash.js rewrites the languages of a manifest ("fre" becomes "fr"), but leaves a copy in another attribute alone. */
export function keepDeclaredLanguages(manifest: string): string {
  return manifest.replace(/(<AdaptationSet\b[^>]*?\s)lang=("[^"]*"|'[^']*')/g, `$1lang=$2 ${DECLARED}=$2`)
}

export function declaredLanguageOf(adaptationSet: object): string | undefined {
  const language: unknown = (adaptationSet as Record<string, unknown>)[DECLARED]
  return language === undefined ? undefined : String(language)
}
