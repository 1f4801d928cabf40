interface Window {
  /** Some hosts have it. It marks the elements in `scope` that have the keyboard focus. */
  applyFocusVisiblePolyfill?: (scope: HTMLElement) => void
}
