/**
 * Takes an element out of its parent; without one, nothing happens.
 */
export function removeFromDom(element: Element): void {
  element.remove()
}
