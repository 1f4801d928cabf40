/**
 * How the user orders texts and writes numbers, as a language tag such as "fr-CA"; nothing where his system was told no
 * language.
 */
export function userLocale(): string | undefined {
  const { LC_ALL, LC_MESSAGES, LANG } = process.env
  if (process.platform === 'linux' && /^(C\b|POSIX|$)/.test(LC_ALL || LC_MESSAGES || LANG || ''))
    return undefined
  return new Intl.NumberFormat().resolvedOptions().locale
}
