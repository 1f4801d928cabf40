import type { Directive } from 'vue'
import type { I18n } from '@/i18n'
import type { TranslatedText } from './I18nViewPlugin'

declare module 'vue' {
  interface ComponentCustomProperties {
    $t: I18n['t']
  }
  interface GlobalDirectives {
    vTranslate: Directive<HTMLElement, TranslatedText>
  }
}
