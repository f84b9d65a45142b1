import * as Y from 'yjs'

const AT_ONCE = 100

/**
 * Makes one update of many. Yjs takes the square of their number, so that a day's letters, merged all
 * at once, would hold up a phone for minutes.
 */
export function mergeUpdates(updates: readonly Uint8Array[]): Uint8Array {
  if (updates.length <= AT_ONCE) return Y.mergeUpdates([...updates])
  const merged: Uint8Array[] = []
  for (let from = 0; from < updates.length; from += AT_ONCE) {
    merged.push(Y.mergeUpdates(updates.slice(from, from + AT_ONCE)))
  }
  return mergeUpdates(merged)
}
