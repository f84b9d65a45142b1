/**
 * How many events to write at once. Smaller batches would take longer in total, because everything that shows events is
 * queried again after each batch.
 */
const BATCH_SIZE = 100

type BatchWork<Item> = {
  write: (items: Item[]) => Promise<unknown>
  /** Lets the screen draw and other writes go first. */
  pause: () => Promise<void>
  /** Throws if the work has been cancelled. */
  before?: () => Promise<void>
}

/** If a batch fails, the earlier ones stay written. */
export async function writeInBatches<Item>(
  items: readonly Item[],
  { write, pause, before }: BatchWork<Item>,
): Promise<void> {
  for (let start = 0; start < items.length; start += BATCH_SIZE) {
    await before?.()
    await write(items.slice(start, start + BATCH_SIZE))
    await pause()
  }
}
