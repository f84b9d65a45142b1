import { at } from './at'

/**
 * Binary search for the index of the first element that passes the test, or the list's length if none does. The
 * elements that pass must all be at the end of the list.
 */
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
