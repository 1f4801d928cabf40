export interface MenuItem {
  /** Unique within its menu. */
  id: string
  label: string
  callback: () => unknown
}
