/**
 * Lets the classes `is-hover`, `is-focus` and `is-active` show a state that otherwise needs a pointer or a key: each
 * rule for such a state is copied for its class.
 */
const states = [
  [/:hover/g, '.is-hover'],
  [/:focus-visible|:focus(?!-)/g, '.is-focus'],
  [/:active/g, '.is-active'],
] as const

export function showStatesByClass(): void {
  const rules = [...document.styleSheets].flatMap((sheet) => [...sheet.cssRules])
  const copies = rules.flatMap((rule) => {
    if (!(rule instanceof CSSStyleRule)) return []
    const selector = states.reduce((text, [state, name]) => text.replace(state, name), rule.selectorText)
    return selector === rule.selectorText ? [] : [rule.cssText.replace(rule.selectorText, selector)]
  })
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(copies.join('\n'))
  document.adoptedStyleSheets.push(sheet)
}
