import { foldFendleName } from '@fendles/core/fendles/fendleNames'
import {
  FENDLE_GONE_PROBLEM,
  fendleCreateProblem,
  fendleDescribeProblem,
  fendleMoveProblem,
  fendleRenameProblem,
  type RuleFendle,
} from '@fendles/core/fendles/fendleRules'
import type { FendleId } from '@fendles/core/ids/recordId'
import { NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { fendles } from '@fendles/core/schema/fendleTables'
import { cutText } from '@fendles/core/values/cutText'
import { FENDLE_NOT_FOUND_CODE, NOT_VALID_CODE } from '@fendles/core/wire/refusals'
import { isSharedItself } from '../sharing/seenByOthers'
import { wouldShowFendle } from '../sharing/whoSees'
import type { AccountRows } from '../storage/accountRows'
import { fendle_twins } from '../storage/serverTables'
import { deleteFendle } from './fendleDeletion'
import { levelsWith } from './fendleLevels'
import { type Fendle, liveFendle, resolveTwinId } from './fendleTwins'
import { lastPlaceIn, liveFendlesIn } from './liveFendles'
import {
  APPLIED,
  type ChangeContext,
  NOT_STARTED,
  type OperationContext,
  type OpOf,
  type Outcome,
  Refusal,
  STALE,
} from './outcome'
import { refuseTakenId } from './refuseTakenId'

const CHANGED_SINCE = 'This fendle was changed on another device in the meantime.'

type FendlePatch = Extract<OpOf<'category'>, { op: 'upsert' }>['payload']

export function applyFendle(context: OperationContext, op: OpOf<'category'>): Outcome {
  const { rows } = context
  const id = resolveTwinId(rows, op.entityId)
  // This fendle was merged into one with the same name, which must not be deleted with it.
  if (op.op === 'delete' && id !== op.entityId) return { ...APPLIED, canonicalId: id }
  const fendle = rows.find(fendles, id)
  if (op.op === 'delete') {
    refuseTakenId(rows, fendles, id)
    const isDone = fendle?.deleted_at !== null || deleteFendle(context, fendle)
    return isDone ? APPLIED : NOT_STARTED
  }
  if (!fendle) return createFendle(context, id, op.payload)
  // Changes to a deleted fendle are lost. Its notes have left it, so restoring it would bring back an empty one.
  return fendle.deleted_at === null ? changeFendle(context, fendle, op.payload) : STALE
}

/**
 * If the parent already contains a fendle with the same name, returns the id of that one instead, unless it is shared.
 */
export function createFendle(
  { rows, now, madeAt }: ChangeContext,
  id: FendleId,
  payload: FendlePatch,
): Outcome {
  if (payload.name === undefined) throw new Refusal(FENDLE_NOT_FOUND_CODE, FENDLE_GONE_PROBLEM)
  refuseTakenId(rows, fendles, id)
  const parent = closestLiveFendle(rows, payload.parentId ?? null)
  const parentId = parent?.id ?? null
  const siblings = liveFendlesIn(rows, parentId)
  const folded = foldFendleName(payload.name)
  const twin = siblings.find((sibling) => foldFendleName(sibling.name) === folded)
  // Merging the new fendle with a shared one would show its notes to other people.
  const isTwinShared = twin !== undefined && isSharedItself(rows.db, twin.id)
  const name = isTwinShared ? nameWithNumber(payload.name, siblings) : payload.name
  if (twin && !isTwinShared) {
    rows.save(fendle_twins, { id, kept_id: twin.id })
    return { ...APPLIED, canonicalId: twin.id }
  }
  const levels = levelsWith(rows, parentId, [id])
  refuseIf(
    fendleCreateProblem({ name, parentId, parent: parent && ruleFendle(parent), siblings, levels }),
  )
  rows.insert(fendles, {
    sort_order: lastPlaceIn(rows, parentId),
    ...columnsOf(fendles, payload),
    id,
    user_id: rows.account,
    name: name.trim(),
    parent_id: parentId,
    client_updated_at: madeAt,
    created_at: madeAt,
    updated_at: now,
  })
  return APPLIED
}

/** For a deleted fendle, returns its parent, because the fendles inside it have moved there. */
function closestLiveFendle(rows: AccountRows, id: FendleId | null): Fendle | null {
  if (id === null) return null
  const fendle = rows.find(fendles, resolveTwinId(rows, id))
  if (!fendle) throw new Refusal(FENDLE_NOT_FOUND_CODE, FENDLE_GONE_PROBLEM)
  return fendle.deleted_at === null ? fendle : closestLiveFendle(rows, fendle.parent_id)
}

/**
 * If two devices both rename a fendle, both move it or both change its colour, the change that arrives last wins. The
 * other one is lost, but easy to make again.
 */
export function changeFendle(
  context: ChangeContext,
  fendle: Fendle,
  payload: FendlePatch,
): Outcome {
  const { rows, now, madeAt } = context
  const { onlyIfNoColor, onlyIfIn, name, parentId, ...fields } = payload
  if (onlyIfNoColor && fendle.color !== null) return STALE
  if (onlyIfIn && fendle.parent_id !== resolveTwinId(rows, onlyIfIn)) return STALE
  // When only the icon or description changes, older apps also send a name and parent, which may be
  // out of date.
  const isRenameOrMove = fields.icon === undefined && fields.description === undefined
  const newParentId = parentId && resolveTwinId(rows, parentId)
  if (isRenameOrMove && name !== undefined && name.trim() !== fendle.name) {
    const isMove = newParentId !== undefined && newParentId !== fendle.parent_id
    // If the fendle also moves, its name only has to be free in the new parent, which `moveProblem` checks.
    const siblings = isMove ? [] : liveFendlesIn(rows, fendle.parent_id)
    refuseIf(fendleRenameProblem({ fendle: ruleFendle(fendle), name, siblings }))
  }
  if (fields.description !== undefined) {
    const { description } = fields
    refuseIf(fendleDescribeProblem({ fendle: ruleFendle(fendle), description }))
  }
  if (isRenameOrMove && newParentId !== undefined) {
    const problem = moveProblem(rows, { ...fendle, name: name ?? fendle.name }, newParentId)
    // `onlyIfIn` means that the old parent is about to be deleted, which will move the fendle anyway.
    if (onlyIfIn && problem !== null) return STALE
    refuseIf(problem)
    // This move was made before another device changed the fendle, possibly to hide it from these people.
    const isOutdated = madeAt < (fendle.client_updated_at ?? '') && newParentId !== fendle.parent_id
    const move = isOutdated && newParentId && { fendleId: fendle.id, parentId: newParentId }
    refuseIf(move && wouldShowFendle(rows, move) ? CHANGED_SINCE : null)
  }
  rows.update(fendles, fendle.id, {
    ...columnsOf(fendles, fields),
    name: isRenameOrMove ? name?.trim() : undefined,
    parent_id: isRenameOrMove ? newParentId : undefined,
    client_updated_at: madeAt,
    updated_at: now,
  })
  return APPLIED
}

/** Null if the fendle can be moved. */
export function moveProblem(rows: AccountRows, fendle: Fendle, newParentId: FendleId | null) {
  const newParent = newParentId === null ? null : liveFendle(rows, newParentId)
  return fendleMoveProblem({
    fendle: ruleFendle(fendle),
    newParentId,
    newParent: newParent && ruleFendle(newParent),
    newParentIsInsideFendle: newParent !== null && isInside(rows, fendle.id, newParent),
    siblings: liveFendlesIn(rows, newParentId),
    levels: levelsWith(rows, newParentId, [fendle.id]),
  })
}

export function isInside(rows: AccountRows, outerId: string, { parent_id }: Fendle): boolean {
  if (parent_id === null) return false
  if (parent_id === outerId) return true
  const parent = liveFendle(rows, parent_id)
  return parent !== null && isInside(rows, outerId, parent)
}

function ruleFendle({ id, parent_id, name }: Fendle): RuleFendle {
  return { id, parentId: parent_id, name }
}

function nameWithNumber(name: string, siblings: readonly RuleFendle[]): string {
  const taken = new Set(siblings.map((sibling) => foldFendleName(sibling.name)))
  for (let number = 2; ; number++) {
    const ending = ` ${number}`
    const numbered = cutText(name.trim(), NAME_MAX_LENGTH - ending.length) + ending
    if (!taken.has(foldFendleName(numbered))) return numbered
  }
}

function refuseIf(problem: string | null): void {
  if (problem !== null) throw new Refusal(NOT_VALID_CODE, problem)
}
