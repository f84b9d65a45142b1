import type { FendleId } from '@fendles/core/ids/recordId'
import type { BrowserLevel } from './browserLevel'

type Before = {
  selectedId: FendleId | null
  /** The rows that the level showed last time. */
  rowIds: readonly FendleId[]
}

/**
 * A level with rows always has one selected. What is deleted or moved away hands on to its nearest
 * neighbour.
 */
export function selectionIn(
  { rows, query }: BrowserLevel,
  { selectedId, rowIds: rowIdsBefore }: Before,
): FendleId | null {
  const isSearching = query.trim() !== ''
  const [first] = rows
  // What a search hides is selected again at its end.
  if (!first) return isSearching ? selectedId : null
  const rowIds = new Set(rows.map(({ id }) => id))
  if (selectedId !== null && rowIds.has(selectedId)) return selectedId

  const index = selectedId === null ? -1 : rowIdsBefore.indexOf(selectedId)
  if (isSearching || index === -1) return first.id
  const distanceOf = (id: FendleId) => Math.abs(rowIdsBefore.indexOf(id) - index)
  const [nearest] = rowIdsBefore
    .filter((id) => rowIds.has(id))
    .sort((a, b) => distanceOf(a) - distanceOf(b))
  return nearest ?? first.id
}
