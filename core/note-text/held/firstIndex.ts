/** The first element that passes a test which every later one passes too; else the list's length. */
export function firstIndex<Item>(list: readonly Item[], test: (item: Item) => boolean): number {
  let [low, high] = [0, list.length]
  while (low < high) {
    const middle = (low + high) >>> 1
    const item = list[middle]
    if (item !== undefined && test(item)) high = middle
    else low = middle + 1
  }
  return low
}
