import * as Y from 'yjs'

const MAX_UPDATES_PER_BATCH = 100

/**
 * Merges many updates into one, in batches. The time that Yjs needs grows with the square of their number, so merging
 * a day's typing at once would block a phone for minutes.
 */
export function mergeUpdates(updates: readonly Uint8Array[]): Uint8Array {
  if (updates.length <= MAX_UPDATES_PER_BATCH) return Y.mergeUpdates([...updates])
  const merged: Uint8Array[] = []
  for (let from = 0; from < updates.length; from += MAX_UPDATES_PER_BATCH) {
    merged.push(Y.mergeUpdates(updates.slice(from, from + MAX_UPDATES_PER_BATCH)))
  }
  return mergeUpdates(merged)
}
