import type { Directive, Plugin } from 'vue'
import { i18n, type Replacements, type TextKey } from '@/i18n'

export interface TranslatedText {
  text: TextKey
  arg?: Replacements
}

/** Writes the text once, when the element is made; tags in it show as they are written. */
const translate: Directive<HTMLElement, TranslatedText> = {
  beforeMount(element, { value }) {
    element.textContent = i18n.t(value.text, value.arg)
  },
}

/** Gives every component `$t` and the directive `v-translate`. */
export const I18nViewPlugin: Plugin = {
  install(app) {
    app.config.globalProperties.$t = (key, replacements) => i18n.t(key, replacements)
    app.directive('translate', translate)
  },
}
