export type LayoutRefusal = 'read-only' | 'not-in' | 'already-in' | 'full' | 'unavailable' | 'fixed'

/** An edit gives a new layout, or says why there is none. */
export type LayoutEdit<Layout> = { ok: true; layout: Layout } | { ok: false; reason: LayoutRefusal }

export function refused(reason: LayoutRefusal): { ok: false; reason: LayoutRefusal } {
  return { ok: false, reason }
}

/** The nearest index that a list of so many has. */
export function indexWithin(index: number, length: number): number {
  return Math.max(0, Math.min(Math.trunc(index), length - 1))
}

/**
 * Puts something at an index among those that the person sees. What this version of the app doesn't
 * know stays between its neighbours.
 */
export function insertAmong<Entry>(
  others: readonly Entry[],
  added: Entry,
  { seen, index }: { seen: readonly Entry[]; index: number },
): Entry[] {
  const [next, last] = [seen[index], seen.at(-1)]
  const end = last === undefined ? 0 : others.lastIndexOf(last) + 1
  const at = next === undefined ? end : others.indexOf(next)
  return [...others.slice(0, at), added, ...others.slice(at)]
}
