/** A list of a download's state, held in memory. */
export class ArrayStorage<Item> {
  private items: Item[] = []

  clear(): void {
    // A new array, so a list that `getItems` gave out earlier keeps its items and no longer
    // follows this store.
    this.items = []
  }
  concat(items: readonly Item[]): void {
    // One at a time, because `push(...items)` would pass each item as an argument and throw a
    // RangeError for a very long list.
    for (const item of items) this.items.push(item)
  }
  count(): number {
    return this.items.length
  }
  /** The live list. */
  getItems(): Item[] {
    return this.items
  }
  push(item: Item): void {
    this.items.push(item)
  }
  shift(): Item | undefined {
    return this.items.shift()
  }
}

/** A record of a download's state, held in memory. */
export class Storage<Items extends object> {
  private items: Partial<Items> = {}

  clear(): void {
    this.items = {}
  }
  count(): number {
    // A key whose value is undefined still counts, until `removeItem` deletes it.
    return this.getKeys().length
  }
  getItem<Key extends keyof Items>(key: Key): Items[Key] | undefined {
    return this.items[key]
  }
  /** The live record. */
  getItems(): Partial<Items> {
    return this.items
  }
  getKeys(): string[] {
    return Object.keys(this.items)
  }
  setItem<Key extends keyof Items>(key: Key, value: Items[Key]): void {
    this.items[key] = value
  }
  setItems(items: Partial<Items>): void {
    Object.assign(this.items, items)
  }
  removeItem(key: keyof Items): void {
    delete this.items[key]
  }
  increase(key: keyof Items): void {
    this.add(key, 1)
  }
  decrease(key: keyof Items): void {
    this.add(key, -1)
  }

  private add(key: keyof Items, step: number): void {
    // What is absent or no number counts as 0: the first `increase` gives 1, the first `decrease`
    // gives -1, as nothing stops at 0.
    const value: unknown = this.items[key]
    this.items[key] = ((typeof value === 'number' ? value : 0) + step) as Items[keyof Items]
  }
}
