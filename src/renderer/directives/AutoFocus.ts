import type { Directive } from 'vue'

/** `v-focus` gives an element the keyboard focus once, when it is inserted. */
export const AutoFocus: Directive<HTMLElement, void> = {
  mounted: (element) => element.focus(),
}
