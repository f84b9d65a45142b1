export type SelectionSet = ReadonlySet<string>

export const EMPTY_SELECTION: SelectionSet = new Set()

export function toggle(selection: SelectionSet, id: string): SelectionSet {
  const next = new Set(selection)
  if (!next.delete(id)) next.add(id)
  return next
}

export function isAllSelected(selection: SelectionSet, ids: readonly string[]): boolean {
  return ids.length > 0 && ids.every((id) => selection.has(id))
}

/** Returns the same set if nothing changes. */
export function without(selection: SelectionSet, ids: readonly string[]): SelectionSet {
  const gone = new Set(ids)
  const left = [...selection].filter((id) => !gone.has(id))
  return left.length === selection.size ? selection : new Set(left)
}

/** In the order of `ids`. */
export function orderedIds(selection: SelectionSet, ids: readonly string[]): string[] {
  return [...new Set(ids)].filter((id) => selection.has(id))
}
