import type { Menu, MenuHost, MenuItem, MenuItemTemplate } from '../types'
import type { UiMenuEntry, UiMenuItem } from './page/ui/types'

/** The installed menu. Calls `onChange` whenever the menu or one of its items changes. */
export class ApplicationMenu implements MenuHost {
  private menu: InstalledMenu | undefined

  constructor(private readonly onChange: () => void) {}

  setApplicationMenu(template: MenuItemTemplate[]): Menu {
    this.menu = new InstalledMenu(template, this.onChange)
    this.onChange()
    return this.menu
  }

  getApplicationMenu(): Menu | undefined {
    return this.menu
  }

  /** What the menu bar shows. */
  model(): UiMenuItem[] | null {
    return this.menu?.model() ?? null
  }

  /** The template of the item with this key, unless the item or a menu above it is disabled. */
  chosen(key: string): MenuItemTemplate | undefined {
    return this.menu?.chosen(key)
  }
}

class InstalledMenu implements Menu {
  private readonly entries: (InstalledItem | null)[]
  private readonly byKey = new Map<string, InstalledItem>()

  constructor(template: MenuItemTemplate[], onChange: () => void) {
    const build = (entries: MenuItemTemplate[], prefix: string): (InstalledItem | null)[] =>
      entries.map((entry, place) => {
        if (entry.separator) return null
        const key = prefix + place
        const item = new InstalledItem(key, entry, build(entry.submenu ?? [], `${key}.`), onChange)
        this.byKey.set(key, item)
        return item
      })
    this.entries = build(template, '')
  }

  get items(): MenuItem[] {
    return this.entries.filter((entry) => entry !== null)
  }

  findItem(id: string): MenuItem | undefined {
    return [...this.byKey.values()].find((item) => item.id === id)
  }

  model(): UiMenuItem[] {
    return this.entries.filter((entry) => entry !== null).map((item) => item.model())
  }

  chosen(key: string): MenuItemTemplate | undefined {
    const item = this.byKey.get(key)
    const groups = key.split('.').map((_, place, parts) => parts.slice(0, place + 1).join('.'))
    return groups.every((group) => this.byKey.get(group)?.enabled) ? item?.template : undefined
  }
}

class InstalledItem implements MenuItem {
  private isEnabled: boolean
  private isChecked: boolean

  constructor(
    private readonly key: string,
    readonly template: MenuItemTemplate,
    private readonly entries: (InstalledItem | null)[],
    private readonly onChange: () => void,
  ) {
    this.isEnabled = template.enabled ?? true
    this.isChecked = template.checked ?? false
  }

  get id(): string | undefined {
    return this.template.id
  }

  get label(): string {
    return this.template.label ?? ''
  }

  get items(): MenuItem[] {
    return this.entries.filter((entry) => entry !== null)
  }

  get enabled(): boolean {
    return this.isEnabled
  }

  set enabled(enabled: boolean) {
    if (enabled === this.isEnabled) return
    this.isEnabled = enabled
    this.onChange()
  }

  get checked(): boolean {
    return this.isChecked
  }

  set checked(checked: boolean) {
    if (checked === this.isChecked) return
    this.isChecked = checked
    this.onChange()
  }

  model(): UiMenuItem {
    const { accelerator, checked, submenu } = this.template
    return {
      key: this.key,
      label: this.label,
      enabled: this.isEnabled,
      ...(accelerator === undefined ? {} : { accelerator }),
      ...(checked === undefined ? {} : { checked: this.isChecked }),
      ...(submenu ? { submenu: this.entries.map((entry): UiMenuEntry => entry?.model() ?? null) } : {}),
    }
  }
}
