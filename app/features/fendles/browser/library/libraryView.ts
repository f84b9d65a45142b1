import { type ShelfKind, shelfKinds } from '@fendles/app/parts/things/shelfNouns'
import type { ShelfSort } from '@fendles/app/parts/things/shelfSorts'
import { normalizeThingName } from '@fendles/core/ids/textFolding'
import { libraryKinds } from '@fendles/core/things/libraryKinds'
import { compareNames } from '@fendles/core/values/compareNames'

/** What the person has chosen in the Library view of the fendle browser. Saved for later visits. */
export type LibraryView = { selectedId: ShelfKind | null; query: string; sort: ShelfSort }

export const FIRST_LIBRARY_VIEW: LibraryView = { selectedId: null, query: '', sort: 'most-notes' }

export type ShelfRow = { id: ShelfKind; name: string; count: number }

/** Also returns empty kinds, so that people see what can be saved. */
export function shelfRows(
  counts: ReadonlyMap<ShelfKind, number>,
  { query, sort }: LibraryView,
): ShelfRow[] {
  const wanted = normalizeThingName(query)
  const rows = shelfKinds.map((id) => ({
    id,
    name: libraryKinds[id].wording.many,
    count: counts.get(id) ?? 0,
  }))
  return rows
    .filter(({ name }) => normalizeThingName(name).includes(wanted))
    .sort(comparisons[sort])
}

const comparisons: Record<ShelfSort, (a: ShelfRow, b: ShelfRow) => number> = {
  'most-notes': (a, b) => b.count - a.count,
  'fewest-notes': (a, b) => a.count - b.count,
  az: (a, b) => compareNames(a.name, b.name),
  za: (a, b) => compareNames(b.name, a.name),
}
