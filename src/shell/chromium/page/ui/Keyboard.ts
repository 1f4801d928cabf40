/** A part that is open in front of the page and has all keys to itself. */
export interface KeyOwner {
  onKeyDown(event: KeyboardEvent): void
  /** Another part opens in front of this one. */
  onOvertaken?(): void
}

/**
 * Keys reach the shell's parts before the page. While a part is open, the page's own listeners see none of them;
 * what the browser does with a key in a text field or on a button still happens.
 */
export class Keyboard {
  private readonly owners: KeyOwner[] = []
  private readonly heldBack = new Set<string>()

  constructor(
    private readonly page: { onKeyDown(event: KeyboardEvent): boolean; onKeyUp(event: KeyboardEvent): void },
    private readonly isBrowserCommand: (event: KeyboardEvent) => boolean,
  ) {}

  /** Gives the keys to a part until the returned function is called. */
  take(owner: KeyOwner): () => void {
    this.owners.at(-1)?.onOvertaken?.()
    this.owners.push(owner)
    return () => {
      const place = this.owners.indexOf(owner)
      if (place >= 0) this.owners.splice(place, 1)
    }
  }

  listen(signal: AbortSignal): void {
    const options = { capture: true, signal }
    window.addEventListener('keydown', (event) => this.onKeyDown(event), options)
    window.addEventListener('keypress', (event) => this.holdBack(event), options)
    window.addEventListener('keyup', (event) => this.onKeyUp(event), options)
    window.addEventListener('blur', () => this.heldBack.clear(), options)
  }

  private onKeyDown(event: KeyboardEvent): void {
    if (this.isBrowserCommand(event)) event.preventDefault()
    const owner = this.owners.at(-1)
    if (owner) owner.onKeyDown(event)
    else if (!this.page.onKeyDown(event)) return
    this.heldBack.add(event.code)
    event.stopImmediatePropagation()
  }

  private onKeyUp(event: KeyboardEvent): void {
    if (this.owners.length === 0) this.page.onKeyUp(event)
    this.holdBack(event)
    this.heldBack.delete(event.code)
  }

  /** A key whose press the page has not seen is not released there either. */
  private holdBack(event: KeyboardEvent): void {
    if (this.heldBack.has(event.code)) event.stopImmediatePropagation()
  }
}
