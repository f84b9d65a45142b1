import { DAY_MS } from '../dates/zones'
import { buildFendleIndex, pathToFendle } from '../fendles/fendlePaths'
import { isInboxFendle } from '../fendles/inboxFendle'
import type { FendleId } from '../ids/recordId'
import { compareNames } from '../values/compareNames'
import { groupBy } from '../values/groupBy'
import { runToEnd } from '../values/runToEnd'
import type { LibrarianAct } from '../wire/librarian'
import { listField, textField } from './payloadFields'
import { existingFendleOf, isNewFendleAct, isUnfilingAct } from './shapeActs'

export type FendleFacts = {
  fendles: readonly {
    id: FendleId
    name: string
    parentId: FendleId | null
    /** Whether the fendle stays even if it ends up empty. */
    stays: boolean
    /** A fendle that is new stays if it loses nothing. */
    createdAt?: string | null
  }[]
  /** The notes and things on each fendle. Archived notes count, because they stay on their fendles. */
  members: ReadonlyMap<string, readonly string[]>
}

type Fendle = FendleFacts['fendles'][number]

export type OldFendleRow = {
  id: FendleId
  path: string
  leaving: number
  size: number
  removed: boolean
  inbox: boolean
}

export type OldFendlesEstimate = {
  rows: OldFendleRow[]
  touched: number
  removed: number
  kept: number
}

/** Which fendles a note leaves. */
type Leaving = {
  inbox: boolean
  others: boolean
  /** The existing fendle that the note moves to, or stays on if it was already there. */
  target: string | null
}

type PlannedAct = Pick<LibrarianAct, 'opType' | 'payload' | 'status'>

/** How a plan affects the existing fendles, based on the acts that are still open. */
export function oldFendlesEstimate(
  actions: readonly PlannedAct[],
  facts: FendleFacts,
  now: Date,
): OldFendlesEstimate {
  return runToEnd(estimateOldFendles(actions, facts, now))
}

/** `oldFendlesEstimate` as a generator, so that the server can handle other requests in between. */
export function* estimateOldFendles(
  actions: readonly PlannedAct[],
  { fendles, members }: FendleFacts,
  now: Date,
): Generator<undefined, OldFendlesEstimate> {
  const open = actions.filter(({ status }) => status === 'proposed')
  const { leavingOf, usedFendles } = yield* readPlan(open)
  const index = buildFendleIndex(fendles)
  const childrenOf = groupBy(fendles, ({ parentId }) => parentId)
  const isNew = ({ createdAt }: Fendle) => now.getTime() - Date.parse(createdAt ?? '') < 7 * DAY_MS

  const leaves = (fendle: Fendle) => (memberId: string) => {
    const leaving = leavingOf.get(memberId)
    if (!leaving) return false
    return isInboxFendle(fendle) ? leaving.inbox : leaving.others && leaving.target !== fendle.id
  }
  const membersOf = (id: string) => members.get(id) ?? []
  const leavingCounts = new Map<FendleId, number>()
  for (const fendle of fendles) {
    leavingCounts.set(fendle.id, membersOf(fendle.id).filter(leaves(fendle)).length)
    yield
  }
  const leavingFrom = (id: FendleId) => leavingCounts.get(id) ?? 0

  function isCandidate(fendle: Fendle): boolean {
    const { id, stays } = fendle
    if (isInboxFendle(fendle)) return false
    const isUnused = membersOf(id).length === 0 && !stays && !usedFendles.has(id) && !isNew(fendle)
    return leavingFrom(id) > 0 || isUnused
  }
  // If a fendle loses notes or is unused, the plan may remove any fendle of the same tree.
  const candidatePaths = fendles.filter(isCandidate).flatMap(({ id }) => pathToFendle(index, id))
  const removableIds = new Set(candidatePaths.map(({ id }) => id))
  // Iterating a Set also visits elements added during the loop.
  for (const id of removableIds)
    for (const child of childrenOf.get(id) ?? []) removableIds.add(child.id)

  const mustStayCache = new Map<string, boolean>()
  /** Whether a fendle must stay, because the fendle itself or one nested in it is still needed. */
  function mustStay(fendle: Fendle): boolean {
    const { id, stays } = fendle
    const cached = mustStayCache.get(id)
    if (cached !== undefined) return cached
    // Ends the recursion for fendles nested in each other.
    mustStayCache.set(id, true)
    const isKept =
      usedFendles.has(id) ||
      stays ||
      (isNew(fendle) && leavingFrom(id) === 0) ||
      leavingFrom(id) < membersOf(id).length ||
      (childrenOf.get(id) ?? []).some(mustStay)
    mustStayCache.set(id, isKept)
    return isKept
  }

  const rows = fendles
    .map((fendle): OldFendleRow => {
      const { id } = fendle
      const inbox = isInboxFendle(fendle)
      const path = pathToFendle(index, id).map(({ name }) => name)
      return {
        id,
        path: path.join(' › '),
        leaving: leavingFrom(id),
        size: membersOf(id).length,
        removed: !inbox && removableIds.has(id) && !mustStay(fendle),
        inbox,
      }
    })
    .filter(({ leaving, removed }) => leaving > 0 || removed)
    .sort((a, b) => b.leaving - a.leaving || compareNames(a.path, b.path))
  const removed = rows.filter((row) => row.removed).length
  return { rows, touched: rows.length, removed, kept: rows.length - removed }
}

function* readPlan(open: readonly PlannedAct[]) {
  const leavingOf = new Map<string, Leaving>()
  const usedFendles = new Set<string>()
  for (const act of open) {
    const { opType, payload } = act
    const target = existingFendleOf(act)
    const parentId = textField(payload, 'parentId')
    if (target) usedFendles.add(target)
    if (isNewFendleAct(act) && !textField(payload, 'parentFendleKey') && parentId) {
      usedFendles.add(parentId)
    }
    for (const noteId of listField(payload, 'itemIds')) {
      const leaving = leavingOf.get(noteId) ?? { inbox: false, others: false, target: null }
      if (isUnfilingAct(act)) leavingOf.set(noteId, { ...leaving, others: true })
      else if (opType === 'file_cluster') {
        const others = payload?.unfileFromOthers === true
        leavingOf.set(noteId, { inbox: true, others, target })
      }
      yield
    }
  }
  return { leavingOf, usedFendles }
}
