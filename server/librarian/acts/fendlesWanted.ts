import type { FendleId } from '@fendles/core/ids/recordId'
import { keptFendleId } from '../../operations/fendleTwins'
import type { AccountRows } from '../../storage/accountRows'
import { type Filings, isInbox, isOfOthers, isSameFilings } from './filings'
import type { ActOf } from './proposedAct'
import type { StayReason } from './stayWording'

/** Gives the fendles of a note from those that it is on. */
export type Wanted = (current: FendleId[]) => FendleId[]

export type MovingAct = ActOf<'move_item' | 'set_item_categories' | 'file_cluster' | 'unfile_items'>

/** Where an act puts its notes. A fendle that it makes counts under the id that it has from the start. */
export function wantedBy(rows: AccountRows, { opType, payload }: MovingAct): Wanted {
  if (opType === 'unfile_items') return (on) => on.filter((id) => isInbox(rows, id))
  if (opType !== 'file_cluster') return () => payload.categoryIds
  const targetId = 'existingCategoryId' in payload ? payload.existingCategoryId : payload.fendleKey
  return (on) => {
    const kept = on.filter((id) => !payload.unfileFromOthers && !isInbox(rows, id))
    return [...kept, targetId]
  }
}

type Situation = {
  current: Filings
  /** Where the note was when the act was proposed. */
  seen: Filings | undefined
  isThere(fendleId: FendleId): boolean
}

/** The fendles that a note goes to, or why it stays. Null if it is on these already. */
export function fendlesWanted(
  rows: AccountRows,
  wanted: Wanted,
  { current, seen = [], isThere }: Situation,
): FendleId[] | StayReason | null {
  const currentIds = current.map(([id]) => id)
  // Where the person shows a note to others is no business of the Librarian's.
  const ofOthers = currentIds.filter((id) => isOfOthers(rows, id))
  const ownIds = wanted(currentIds).map((id) => keptFendleId(rows, id))
  const wantedIds = new Set([...ownIds, ...ofOthers])
  if (wantedIds.size === current.length && currentIds.every((id) => wantedIds.has(id))) return null
  // A new note comes into the Inbox a moment later, which nobody chose.
  const hasComeIn = seen.length === 0 && currentIds.every((id) => isInbox(rows, id))
  if (!hasComeIn && !isSameFilings(current, seen)) return 'moved'
  const areThere = [...wantedIds].every((id) => isThere(id) || ofOthers.includes(id))
  return areThere ? [...wantedIds] : 'fendleGone'
}
