import { listUnder } from './listUnder'

/** The items under their keys, both in the order met. */
export function groupBy<Key, Item>(
  items: readonly Item[],
  keyOf: (item: Item) => Key,
): Map<Key, Item[]> {
  const groups = new Map<Key, Item[]>()
  for (const item of items) listUnder(groups, keyOf(item), item)
  return groups
}
