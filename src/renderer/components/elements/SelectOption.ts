export interface SelectOption<Value extends string | number> {
  label: string
  /** Unique within the list. */
  value: Value
  /** Chosen when the list is given. */
  selected?: boolean
}
