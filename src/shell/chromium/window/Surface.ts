import type { Copyable } from '../../types'
import type { PageSession } from './PageSession'
import type { Answer, SurfaceOperations } from '../protocol'
import type { UiMenuItem } from '../page/ui/types'

interface Waiting {
  resolve(value: unknown): void
  reject(error: Error): void
}

/** The main process's side of what the shell draws in a window's page. */
export class Surface {
  private page: PageSession | undefined
  private nextId = 1
  private waiting = new Map<number, Waiting>()
  private menuBarVisible = true
  private fullScreen = false
  private blocked = false

  /** Tells a new document the present state, except for the menu, which `ChromiumShell` sends. */
  attach(page: PageSession): void {
    this.forget()
    this.page = page
    this.tell('setMenuBarVisible', this.menuBarVisible)
    if (this.fullScreen) this.tell('setFullScreen', true)
    if (this.blocked) this.tell('setBlocked', true)
  }

  setMenu(items: UiMenuItem[] | null): void {
    this.tell('setMenu', items as unknown as Copyable)
  }

  setMenuBarVisible(visible: boolean): void {
    this.menuBarVisible = visible
    this.tell('setMenuBarVisible', visible)
  }

  setFullScreen(on: boolean): void {
    this.fullScreen = on
    this.tell('setFullScreen', on)
  }

  /** The page takes no input from the user. */
  setBlocked(blocked: boolean): void {
    this.blocked = blocked
    this.tell('setBlocked', blocked)
  }

  /** Rejects when the document or the window goes away before the user has answered. */
  ask<Name extends keyof SurfaceOperations>(
    name: Name,
    ...args: Parameters<SurfaceOperations[Name]>
  ): Promise<ReturnType<SurfaceOperations[Name]>> {
    return new Promise((resolve, reject) => {
      const id = this.nextId++
      this.waiting.set(id, { resolve: resolve as (value: unknown) => void, reject })
      const sent = this.page?.toSurface({ kind: 'call', id, name, args: args as unknown as Copyable[] })
      if (!sent) this.settle(id, { error: { message: 'The window shows no page' } })
    })
  }

  settle(id: number, answer: Answer): void {
    const waiting = this.waiting.get(id)
    this.waiting.delete(id)
    if ('error' in answer) waiting?.reject(new Error(answer.error.message))
    else waiting?.resolve(answer.v)
  }

  end(): void {
    this.page = undefined
    this.forget()
  }

  private tell(name: keyof SurfaceOperations, argument: Copyable): void {
    this.page?.toSurface({ kind: 'call', id: 0, name, args: [argument] })
  }

  private forget(): void {
    for (const id of [...this.waiting.keys()]) {
      this.settle(id, { error: { message: 'The page has gone' } })
    }
  }
}
