import { batchesOf } from '@fendles/core/values/batchesOf'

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
  check?: () => Promise<void>
}

/** If a batch fails, the earlier ones stay written. */
export async function writeInBatches<Item>(
  items: readonly Item[],
  { write, pause, check }: BatchWork<Item>,
): Promise<void> {
  for (const batch of batchesOf(items, BATCH_SIZE)) {
    await check?.()
    await write(batch)
    await pause()
  }
}
