import { normalizeThingName } from '@fendles/core/ids/textFolding'
import { libraryKinds } from '@fendles/core/things/libraryKinds'
import { sortSiblings } from '../../../../parts/fendles/browserSort'
import { type ShelfKind, shelfNouns } from '../../../../parts/things/shelfNouns'
import type { ShelfSort } from '../../../../parts/things/shelfSorts'

/** How one last looked at the library. */
export type LibraryView = { selectedId: ShelfKind | null; query: string; sort: ShelfSort }

export const FIRST_LIBRARY_VIEW: LibraryView = { selectedId: null, query: '', sort: 'most-notes' }

export type ShelfRow = { id: ShelfKind; name: string; count: number }

export const shelfKinds = Object.keys(shelfNouns) as ShelfKind[]

/** Every kind whose name holds the query; those with nothing too, so that one learns what can be saved. */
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
  const found = rows.filter(({ name }) => normalizeThingName(name).includes(wanted))
  return [...sortSiblings(found, sort, new Map(found.map(({ id, count }) => [id, count])))]
}
