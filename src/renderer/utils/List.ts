/** An ordered sequence; duplicates are allowed. */
export class List<Item> {
  /** The list's own array, not a copy. */
  items: Item[]

  constructor(items: Item[] = []) {
    this.items = items
  }

  get size(): number {
    return this.items.length
  }

  add(item: Item): void {
    this.items.push(item)
  }

  /** Does nothing outside the list, so that the -1 of a failed search removes nothing. */
  remove(index: number): void {
    if (index >= 0) this.items.splice(index, 1)
  }

  get(index: number): Item | undefined {
    return this.items[index]
  }

  find(criteria: (item: Item) => boolean): Item | undefined {
    return this.items.find(criteria)
  }

  findIndex(criteria: (item: Item) => boolean): number {
    return this.items.findIndex(criteria)
  }

  filter(criteria: (item: Item) => boolean): Item[] {
    return this.items.filter(criteria)
  }

  /** Sorts the list itself. */
  sort(compare: (a: Item, b: Item) => number): Item[] {
    return this.items.sort(compare)
  }
}
