import { lang } from './fr'
import { operator } from './operator-pages'
import { ownTexts } from './own-texts'

export const texts = { ...lang, ...ownTexts } as const

export type TextKey = keyof typeof texts
export type Language = { readonly [Key in TextKey]: string }

type Names<Text extends string> = Text extends `${string}#${infer Name}#${infer Rest}`
  ? Name | Names<Rest>
  : never

/** Values by the names that stand between "#" in the text. */
export type Replacements<Key extends TextKey = TextKey> = {
  [Name in Names<(typeof texts)[Key]>]?: string | number
}

interface ErrorLog {
  error(...values: unknown[]): void
}

/** Each process has one translator, with its own copy of the texts. */
export class I18n {
  loadedLanguage: Language = texts

  constructor(private log: ErrorLog = console) {}

  /** The log needs texts itself, so it is handed in once it stands. */
  useLog(log: ErrorLog): void {
    this.log = log
  }

  setLanguage(language: Language): void {
    this.loadedLanguage = language
  }

  /** The texts lead to the operator's pages on the host of his portal, whose address the configuration has. */
  useOperator(portal = ''): void {
    if (!URL.canParse(portal)) return
    const { origin } = new URL(portal)
    const moved = Object.entries(this.loadedLanguage).map(([key, text]) => [
      key,
      text.replaceAll(operator, origin),
    ])
    this.loadedLanguage = Object.fromEntries(moved) as Language
  }

  /**
   * Values are inserted as they are: where the text is shown as markup, the caller escapes them. A name without a
   * value stays in the text.
   */
  t<Key extends TextKey>(key: Key, replacements: Replacements<Key> = {}): string {
    let text: string | undefined = this.loadedLanguage[key]
    if (text === undefined) {
      this.log.error('i18n - Cannot find a translation for ', key)
      text = key
    }
    for (const [name, value] of Object.entries<string | number | undefined>(replacements)) {
      // Through a function, for "$&" in a title is no pattern.
      if (value !== undefined) text = text.replaceAll(`#${name}#`, () => String(value))
    }
    return text
  }
}

export const i18n = new I18n()
