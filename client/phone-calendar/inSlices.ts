/**
 * So many events are written in a moment. Smaller slices would cost more than they spare others: after
 * each one, whatever shows events is read again.
 */
const SLICE = 100

type SliceWork<Item> = {
  write: (items: Item[]) => Promise<unknown>
  /** Lets the screen draw, and whoever waits for the library have it. */
  rest: () => Promise<void>
  /** Fails when the work is not wanted any more. */
  before?: () => Promise<void>
}

/** Writes many items, some at a time. What is written stays when a later slice fails. */
export async function inSlices<Item>(
  items: readonly Item[],
  { write, rest, before }: SliceWork<Item>,
): Promise<void> {
  for (let start = 0; start < items.length; start += SLICE) {
    await before?.()
    await write(items.slice(start, start + SLICE))
    await rest()
  }
}
