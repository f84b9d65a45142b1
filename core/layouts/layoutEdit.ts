export type LayoutRefusal = 'read-only' | 'not-in' | 'already-in' | 'full' | 'unavailable' | 'fixed'

export type LayoutEdit<Layout> = { ok: true; layout: Layout } | { ok: false; reason: LayoutRefusal }

export function refused(reason: LayoutRefusal): { ok: false; reason: LayoutRefusal } {
  return { ok: false, reason }
}

export function indexWithin(index: number, length: number): number {
  return Math.max(0, Math.min(Math.trunc(index), length - 1))
}

/**
 * Inserts an entry into a list that may also contain entries of a newer app version. `index` counts only the `known`
 * entries. The unknown ones stay in place.
 */
export function insertAmong<Entry>(
  entries: readonly Entry[],
  added: Entry,
  { known, index }: { known: readonly Entry[]; index: number },
): Entry[] {
  const [next, last] = [known[index], known.at(-1)]
  const end = last === undefined ? 0 : entries.lastIndexOf(last) + 1
  const at = next === undefined ? end : entries.indexOf(next)
  return [...entries.slice(0, at), added, ...entries.slice(at)]
}
