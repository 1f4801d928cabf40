/** Finds items by their key; of several with the same one the first counts. */
export function firstBy<Item>(items: Item[], key: (item: Item) => string): Map<string, Item> {
  const found = new Map<string, Item>()
  for (const item of items) if (!found.has(key(item))) found.set(key(item), item)
  return found
}
