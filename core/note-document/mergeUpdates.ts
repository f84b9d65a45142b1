import * as Y from 'yjs'
import { batchesOf } from '../values/batchesOf'

const MAX_UPDATES_PER_BATCH = 100

/**
 * Merges many updates into one, in batches. The time that Yjs needs grows with the square of their number, so merging
 * a day's typing at once would block a phone for minutes.
 */
export function mergeUpdates(updates: readonly Uint8Array[]): Uint8Array {
  if (updates.length <= MAX_UPDATES_PER_BATCH) return Y.mergeUpdates([...updates])
  const batches = [...batchesOf(updates, MAX_UPDATES_PER_BATCH)]
  return mergeUpdates(batches.map((batch) => Y.mergeUpdates(batch)))
}
