import type { BrowserLevel } from './browserLevel'

type Before = {
  selectedId: string | null
  /** The rows that the level showed last time. */
  rowIds: readonly string[]
}

/**
 * A level with rows always has one selected. What is deleted or moved away hands on to its nearest
 * neighbour.
 */
export function selectionIn(
  { rows, query }: BrowserLevel,
  { selectedId, rowIds: rowIdsBefore }: Before,
): string | null {
  const isSearching = query.trim() !== ''
  const [first] = rows
  // What a search hides is selected again at its end.
  if (!first) return isSearching ? selectedId : null
  const rowIds = new Set(rows.map(({ id }) => id))
  if (selectedId !== null && rowIds.has(selectedId)) return selectedId

  const place = rowIdsBefore.indexOf(selectedId ?? '')
  if (isSearching || place === -1) return first.id
  const distanceOf = (id: string) => Math.abs(rowIdsBefore.indexOf(id) - place)
  const [nearest] = rowIdsBefore
    .filter((id) => rowIds.has(id))
    .sort((a, b) => distanceOf(a) - distanceOf(b))
  return nearest ?? first.id
}
