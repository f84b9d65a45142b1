export type LayoutRefusal = 'read-only' | 'not-in' | 'already-in' | 'full' | 'unavailable' | 'fixed'

/** The new layout, or the reason why the edit isn't possible. */
export type LayoutEdit<Layout> = { ok: true; layout: Layout } | { ok: false; reason: LayoutRefusal }

export function refused(reason: LayoutRefusal): { ok: false; reason: LayoutRefusal } {
  return { ok: false, reason }
}

/** Limits an index to a list's length. */
export function indexWithin(index: number, length: number): number {
  return Math.max(0, Math.min(Math.trunc(index), length - 1))
}

/**
 * Inserts an entry at an index of `known`, the entries that this version of the app knows. All others keep their
 * neighbours.
 */
export function insertAmong<Entry>(
  others: readonly Entry[],
  added: Entry,
  { known, index }: { known: readonly Entry[]; index: number },
): Entry[] {
  const [next, last] = [known[index], known.at(-1)]
  const end = last === undefined ? 0 : others.lastIndexOf(last) + 1
  const at = next === undefined ? end : others.indexOf(next)
  return [...others.slice(0, at), added, ...others.slice(at)]
}
