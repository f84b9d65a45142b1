import { useState } from 'react'
import { EMPTY_SELECTION, orderedIds, type SelectionSet, toggle, without } from './selectionSet'

/** The state of one list whose rows can be picked, and what changes it. */
export type Selection = {
  /** The list is in selection mode: a tap on a row picks it. */
  active: boolean
  /** In the list's order; picked rows that have left the list come last. */
  selectedIds: string[]
  count: number
  isSelected(id: string): boolean
  toggle(id: string): void
  begin(): void
  beginWith(id: string): void
  selectAll(): void
  exit(): void
  /** Lets go of rows that were dealt with. With the last one, selection mode ends. */
  release(ids: readonly string[]): void
}

type Mode = { owner: string; active: boolean; selected: SelectionSet }

/**
 * `owner` is to whom and to what the rows belong: another person never meets what somebody else has
 * picked.
 */
export function useSelectionMode(ids: readonly string[], owner: string): Selection {
  const browsing = { owner, active: false, selected: EMPTY_SELECTION }
  const [mode, setMode] = useState<Mode>(browsing)
  if (mode.owner !== owner) setMode(browsing)
  const { active, selected } = mode

  // A change that was still under way when the owner changed is dropped.
  const update = (next: (now: Mode) => Mode) =>
    setMode((now) => (now.owner === owner ? next(now) : now))
  const beginWith = (picked: SelectionSet) =>
    update(() => ({ owner, active: true, selected: picked }))
  const select = (next: (selected: SelectionSet) => SelectionSet) =>
    update((now) => ({ ...now, selected: next(now.selected) }))

  return {
    active,
    selectedIds: [...new Set([...orderedIds(selected, ids), ...selected])],
    count: selected.size,
    isSelected: (id) => selected.has(id),
    toggle: (id) => select((now) => toggle(now, id)),
    begin: () => beginWith(EMPTY_SELECTION),
    beginWith: (id) => beginWith(new Set([id])),
    selectAll: () => select(() => new Set(ids)),
    exit: () => update(() => browsing),
    release: (ids) =>
      update((now) => {
        const left = without(now.selected, ids)
        const isDone = left.size === 0 && now.selected.size > 0
        return isDone ? browsing : { ...now, selected: left }
      }),
  }
}
