import { compareTexts } from '@fendles/core/values/compareTexts'
import type { AccountRows } from '../../storage/accountRows'
import { change_sets, librarian_acts } from '../../storage/serverTables'
import type { StoredAct } from './proposedAct'

export function storedActs(rows: AccountRows, ids: readonly string[]): StoredAct[] {
  return rows.findAll(librarian_acts, [...new Set(ids)]).sort((a, b) => a.position - b.position)
}

export function lastDoneFirst(acts: readonly StoredAct[]): StoredAct[] {
  return acts.toSorted(
    (a, b) => compareTexts(b.applied_at ?? '', a.applied_at ?? '') || b.position - a.position,
  )
}

/** Whether the act is part of a new shape for the whole library. */
export function isOfShape(rows: AccountRows, { change_set_id: id }: StoredAct): boolean {
  return id !== null && rows.find(change_sets, id)?.source === 'rebuild'
}
