type Attributes = { [name: string]: string | number | boolean | undefined }

/** Makes an element. Texts become text nodes, never markup; `true` is an attribute without value. */
export function make<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  attributes: Attributes = {},
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tag)
  for (const [name, value] of Object.entries(attributes)) {
    if (value !== undefined && value !== false)
      element.setAttribute(name, value === true ? '' : String(value))
  }
  element.append(...children)
  return element
}

/** Remembers what has the focus, and gives the function that puts it back. */
export function rememberFocus(): () => void {
  let focused = document.activeElement
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement
  return () => {
    // If nothing had the focus before, nothing may keep it now.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    if (focused instanceof HTMLElement && focused !== document.body) focused.focus({ preventScroll: true })
  }
}
