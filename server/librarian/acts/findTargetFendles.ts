import type { FendleId } from '@fendles/core/ids/recordId'
import { isSameValue } from '@fendles/core/values/isSameValue'
import { resolveTwinId } from '../../operations/fendleTwins'
import type { AccountRows } from '../../storage/accountRows'
import { type Filings, isInbox, isOwnedByOthers } from './filings'
import type { ActOf } from './proposedAct'
import type { StayReason } from './stayWording'

/** Returns the fendles that an act wants a note to be on, given those it is on now. */
export type ChooseFendles = (current: FendleId[]) => FendleId[]

export type MovingAct = ActOf<'move_item' | 'set_item_categories' | 'file_cluster' | 'unfile_items'>

export function targetsOfAct(rows: AccountRows, { opType, payload }: MovingAct): ChooseFendles {
  if (opType === 'unfile_items') return (current) => current.filter((id) => isInbox(rows, id))
  if (opType !== 'file_cluster') return () => payload.categoryIds
  // `fendleKey` is the id of a fendle that the act creates.
  const targetId = 'existingCategoryId' in payload ? payload.existingCategoryId : payload.fendleKey
  return (current) => {
    const others = current.filter((id) => !payload.unfileFromOthers && !isInbox(rows, id))
    return [...others, targetId]
  }
}

type Situation = {
  current: Filings
  whenProposed: Filings | undefined
  isThere(fendleId: FendleId): boolean
}

/** The fendles that a note should be moved to, or the reason why it stays. Null if it is already on them. */
export function findTargetFendles(
  rows: AccountRows,
  chooseFendles: ChooseFendles,
  { current, whenProposed = [], isThere }: Situation,
): FendleId[] | StayReason | null {
  const currentIds = current.map(([id]) => id)
  // An act never takes a note off other people's fendles.
  const othersFendleIds = currentIds.filter((id) => isOwnedByOthers(rows, id))
  const ownIds = chooseFendles(currentIds).map((id) => resolveTwinId(rows, id))
  const wantedIds = new Set([...ownIds, ...othersFendleIds])
  if (wantedIds.size === current.length && currentIds.every((id) => wantedIds.has(id))) return null
  // A new note is put into the Inbox a moment after it is created. That doesn't count as a change by the person.
  const isNewInInbox = whenProposed.length === 0 && currentIds.every((id) => isInbox(rows, id))
  if (!isNewInInbox && !isSameValue(current, whenProposed)) return 'moved'
  const allExist = [...wantedIds].every((id) => isThere(id) || othersFendleIds.includes(id))
  return allExist ? [...wantedIds] : 'fendleGone'
}
