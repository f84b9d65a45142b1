import { INBOX_STAYS_PROBLEM } from '@fendles/core/fendles/fendleDelete'
import { fendleFilingProblem } from '@fendles/core/fendles/fendleRules'
import { fendles } from '@fendles/core/schema/fendleTables'
import { isSameValue } from '@fendles/core/values/isSameValue'
import { isInside, moveProblem } from '../../operations/fendleOperations'
import { type Fendle, liveFendle, resolveTwinId } from '../../operations/fendleTwins'
import { hasNotesOfOthers } from '../../sharing/seenByOthers'
import type { AccountRows } from '../../storage/accountRows'
import { hasContents, pickFields } from './changes'
import { isInbox } from './filings'
import { type ActKind, type ActOf, fendleIdsOf, type Seen } from './proposedAct'
import type { StayReason } from './stayWording'

/** "asWanted" means that there is nothing left to do. */
type Obstacle = StayReason | 'asWanted'

export type FendleAct = ActOf<
  'write_category_description' | 'reparent_category' | 'merge_categories' | 'delete_category'
>

/**
 * What prevents an act from changing a fendle, or null. Used both to show and to apply proposals, so that nobody
 * accepts a change that is then refused.
 */
export function obstacleTo(
  rows: AccountRows,
  { opType, payload }: FendleAct,
  seen: Seen,
): Obstacle | null {
  if (opType === 'merge_categories') {
    const source = liveFendle(rows, payload.sourceCategoryId)
    const target = liveFendle(rows, payload.targetCategoryId)
    if (!source || !target) return 'fendleGone'
    if (!isAsSeen({ seen }, source) || !isAsSeen({ seen }, target)) return 'fendleChanged'
    if (isInbox(rows, source.id)) return { refused: INBOX_STAYS_PROBLEM }
    const problem = fendleFilingProblem({ ...target, parentId: target.parent_id })
    if (problem) return { refused: problem }
    // Merging deletes the source fendle, which would take other people's notes off it.
    if (hasNotesOfOthers(rows, source.id)) return 'notesOfOthers'
    const isWithin = source.id === target.id || isInside(rows, source.id, target)
    return isWithin ? { refused: 'A fendle can’t go inside itself.' } : null
  }
  const fendle = liveFendle(rows, payload.categoryId)
  if (opType === 'delete_category') {
    if (!fendle) return 'asWanted'
    if (isInbox(rows, fendle.id)) return { refused: INBOX_STAYS_PROBLEM }
    if (fendle.pinned_at !== null) return { refused: 'This fendle is pinned, so it stays.' }
    if (!isAsSeen({ seen }, fendle)) return 'fendleChanged'
    return hasContents(rows, fendle.id) ? 'fendleUsed' : null
  }
  if (!fendle) return 'fendleGone'
  if (opType === 'write_category_description') {
    if (fendle.description === payload.description) return 'asWanted'
    return isAsSeen({ seen }, fendle, ['description']) ? null : 'fendleChanged'
  }
  const parentId = payload.parentId && resolveTwinId(rows, payload.parentId)
  if (fendle.parent_id === parentId) return 'asWanted'
  if (parentId && !liveFendle(rows, parentId)) return 'fendleGone'
  if (!isAsSeen({ seen }, fendle)) return 'fendleChanged'
  const problem = moveProblem(rows, fendle, parentId)
  return problem === null ? null : { refused: problem }
}

const NAME_AND_PARENT = ['name', 'parentId']

/** The current fields of the fendles that an act is about, to be compared when the act is applied. */
export function fendlesSeen(rows: AccountRows, act: ActOf<ActKind>): Pick<Seen, 'fendles'> {
  const found = fendleIdsOf(act).flatMap((id) => rows.find(fendles, id) ?? [])
  if (found.length === 0) return {}
  const names = [...NAME_AND_PARENT, 'description']
  return { fendles: Object.fromEntries(found.map((one) => [one.id, pickFields(one, names)])) }
}

/** Whether these fields of a fendle are still as they were when the act was proposed. */
export function isAsSeen(
  { seen }: { seen: Seen },
  fendle: Fendle,
  names = NAME_AND_PARENT,
): boolean {
  const current = pickFields(fendle, names)
  const seenFields = Object.entries(seen.fendles?.[fendle.id] ?? {})
  const before = Object.fromEntries(seenFields.filter(([name]) => names.includes(name)))
  return isSameValue(current, before)
}
