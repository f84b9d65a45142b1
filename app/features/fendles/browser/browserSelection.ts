import type { FendleId } from '@fendles/core/ids/recordId'
import type { BrowserLevel } from './browserLevel'

type Before = {
  selectedId: FendleId | null
  /** The rows that this level showed before the change. */
  rowIds: readonly FendleId[]
}

/**
 * If a level has rows, one of them is always selected. If the selected fendle was deleted or moved away, its nearest
 * neighbour is selected.
 */
export function selectionIn(
  { rows, query }: BrowserLevel,
  { selectedId, rowIds: rowIdsBefore }: Before,
): FendleId | null {
  const isSearching = query.trim() !== ''
  const [first] = rows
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
