import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import { toggled } from '@fendles/core/values/toggled'
import { useState } from 'react'
import type { Fendle } from '../fendleReads'
import { fendlesAbove, pickerRows } from './pickerRules'

export type PickerRows = ReturnType<typeof usePickerRows>

/** At first, the tree is expanded so that the fendles in `shownIds` are visible. */
export function usePickerRows(tree: FendleTree<Fendle>, shownIds: readonly FendleId[]) {
  const [query, setQuery] = useState('')
  /** Fendles that the person has collapsed or expanded since the tree was first shown. */
  const [flipped, setFlipped] = useState<ReadonlySet<string>>(new Set())
  const above = fendlesAbove(tree, shownIds)
  const isSearching = query.trim() !== ''
  const toggleOpen = (id: string) => setFlipped(toggled(flipped, id))
  return {
    rows: pickerRows(tree, query, (id) => above.has(id) !== flipped.has(id)),
    query,
    setQuery,
    isSearching,
    /** Null while searching, because the fendles above a result are always expanded. */
    toggleOpen: isSearching ? null : toggleOpen,
  }
}
