import { at } from './at'

/** The first element that passes a test which every later one passes too; else the list's length. */
export function firstIndex<Item>(
  list: readonly Item[],
  test: (item: Item, index: number) => boolean,
): number {
  let [low, high] = [0, list.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (test(at(list, middle), middle)) high = middle
    else low = middle + 1
  }
  return low
}
