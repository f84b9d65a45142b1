import { useState } from 'react'
import { EMPTY_SELECTION, orderedIds, type SelectionSet, toggle, without } from './selectionSet'

export type Selection = {
  active: boolean
  /** In the order of the list. Selected rows that have left the list come last. */
  selectedIds: string[]
  count: number
  /** How many selected rows aren't in the list any more, for example because of a filter. */
  hiddenCount: number
  isSelected(id: string): boolean
  toggle(id: string): void
  begin(): void
  beginWith(id: string): void
  selectAll(): void
  exit(): void
  /** Deselects rows that have been handled. Ends selection mode when none are left. */
  release(ids: readonly string[]): void
}

type Mode = {
  listKey: string
  active: boolean
  selected: SelectionSet
  /** Everything will be selected as soon as the whole list has been read. */
  isSelectingAll: boolean
}

/**
 * `listKey` contains the signed-in person and, on the search page, the current search. When it changes, the selection
 * is cleared. `hasMore` is true while `ids` lacks the end of the list.
 */
export function useSelectionMode(
  ids: readonly string[],
  { listKey, hasMore }: { listKey: string; hasMore: boolean },
): Selection {
  const browsing = { listKey, active: false, selected: EMPTY_SELECTION, isSelectingAll: false }
  const [mode, setMode] = useState<Mode>(browsing)
  if (mode.listKey !== listKey) setMode(browsing)
  else if (mode.isSelectingAll && !hasMore)
    setMode({ ...mode, selected: new Set(ids), isSelectingAll: false })
  const { active, selected } = mode

  // Ignores updates that were started for a previous key.
  const update = (next: (current: Mode) => Mode) =>
    setMode((current) => (current.listKey === listKey ? next(current) : current))
  const beginWith = (picked: SelectionSet) =>
    update(() => ({ ...browsing, active: true, selected: picked }))
  const select = (next: (selected: SelectionSet) => SelectionSet) =>
    update((current) => ({ ...current, selected: next(current.selected) }))

  const shownIds = orderedIds(selected, ids)
  return {
    active,
    selectedIds: [...new Set([...shownIds, ...selected])],
    count: selected.size,
    hiddenCount: selected.size - shownIds.length,
    isSelected: (id) => selected.has(id),
    toggle: (id) => select((selected) => toggle(selected, id)),
    begin: () => beginWith(EMPTY_SELECTION),
    beginWith: (id) => beginWith(new Set([id])),
    selectAll: () => update((current) => ({ ...current, isSelectingAll: true })),
    exit: () => update(() => browsing),
    release: (ids) =>
      update((current) => {
        const remaining = without(current.selected, ids)
        const isDone = remaining.size === 0 && current.selected.size > 0
        return isDone ? browsing : { ...current, selected: remaining }
      }),
  }
}
