import { foldFendleName } from '@fendles/core/fendles/fendleNames'
import {
  FENDLE_GONE_PROBLEM,
  fendleCreateProblem,
  fendleDescribeProblem,
  fendleMoveProblem,
  fendleRenameProblem,
  type RuleFendle,
} from '@fendles/core/fendles/fendleRules'
import { NAME_MAX_LENGTH } from '@fendles/core/ids/limits'
import type { FendleId } from '@fendles/core/ids/recordId'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { fendles } from '@fendles/core/schema/fendleTables'
import { cutText } from '@fendles/core/values/cutText'
import { FENDLE_NOT_FOUND_CODE, NOT_VALID_CODE } from '@fendles/core/wire/refusals'
import { isSharedItself } from '../sharing/seenByOthers'
import type { AccountRows } from '../storage/accountRows'
import { fendle_twins } from '../storage/serverTables'
import { deleteFendle } from './fendleDeletion'
import { levelsWith } from './fendleLevels'
import { type Fendle, keptFendleId, liveFendle } from './fendleTwins'
import { liveFendlesIn } from './liveFendles'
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

type FendlePatch = Extract<OpOf<'category'>, { op: 'upsert' }>['payload']

export function applyFendle(context: OperationContext, op: OpOf<'category'>): Outcome {
  const { rows } = context
  const id = keptFendleId(rows, op.entityId)
  // Deleting the second copy of a fendle deletes nothing: the person still has the first.
  if (op.op === 'delete' && id !== op.entityId) return { ...APPLIED, canonicalId: id }
  const fendle = rows.find(fendles, id)
  if (op.op === 'delete') {
    refuseTakenId(rows, fendles, id)
    const isDone = fendle?.deleted_at !== null || deleteFendle(context, fendle)
    return isDone ? APPLIED : NOT_STARTED
  }
  if (!fendle) return createFendle(context, id, op.payload)
  // A deleted fendle stays so, and loses the change: what it held has moved on, and would not come
  // back with a new name or colour.
  return fendle.deleted_at === null ? changeFendle(context, fendle, op.payload) : STALE
}

/**
 * Gives the id of a fendle that is already there under that name, and makes none beside it unless
 * that one is shared.
 */
export function createFendle(
  { rows, now, madeAt }: ChangeContext,
  id: FendleId,
  payload: FendlePatch,
): Outcome {
  if (payload.name === undefined) throw new Refusal(FENDLE_NOT_FOUND_CODE, FENDLE_GONE_PROBLEM)
  refuseTakenId(rows, fendles, id)
  const parent = parentLeftOf(rows, payload.parentId ?? null)
  const parentId = parent?.id ?? null
  const siblings = liveFendlesIn(rows, parentId)
  const folded = foldFendleName(payload.name)
  const twin = siblings.find((sibling) => foldFendleName(sibling.name) === folded)
  // What lies on the new one would be shown to the people of the other.
  const isTwinShared = twin !== undefined && isSharedItself(rows.db, twin.id)
  const name = isTwinShared ? nameBeside(payload.name, siblings) : payload.name
  if (twin && !isTwinShared) {
    rows.save(fendle_twins, { id, kept_id: twin.id })
    return { ...APPLIED, canonicalId: twin.id }
  }
  const levels = levelsWith(rows, parentId, [id])
  refuseIf(
    fendleCreateProblem({ name, parentId, parent: parent && ruleFendle(parent), siblings, levels }),
  )
  rows.insert(fendles, {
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

/** The fendle, or what it stood in if it was deleted: all that it held has moved up there. */
function parentLeftOf(rows: AccountRows, id: FendleId | null): Fendle | null {
  if (id === null) return null
  const fendle = rows.find(fendles, keptFendleId(rows, id))
  if (!fendle) throw new Refusal(FENDLE_NOT_FOUND_CODE, FENDLE_GONE_PROBLEM)
  return fendle.deleted_at === null ? fendle : parentLeftOf(rows, fendle.parent_id)
}

/**
 * Of two names, places or colours, the one that arrives last counts, and the other is gone. Merged,
 * they would be a choice that nobody made, and each is quickly made again.
 */
export function changeFendle(
  context: ChangeContext,
  fendle: Fendle,
  payload: FendlePatch,
): Outcome {
  const { rows, now, madeAt } = context
  const { onlyIfNoColor, onlyIfIn, name, parentId, ...fields } = payload
  if (onlyIfNoColor && fendle.color !== null) return STALE
  if (onlyIfIn && fendle.parent_id !== keptFendleId(rows, onlyIfIn)) return STALE
  // A new icon or description comes with the name and place that its device knew of.
  const isAboutItself = fields.icon === undefined && fields.description === undefined
  if (isAboutItself && name !== undefined && name.trim() !== fendle.name) {
    const siblings = liveFendlesIn(rows, fendle.parent_id)
    refuseIf(fendleRenameProblem({ fendle: ruleFendle(fendle), name, siblings }))
  }
  if (fields.description !== undefined) {
    const { description } = fields
    refuseIf(fendleDescribeProblem({ fendle: ruleFendle(fendle), description }))
  }
  const newParentId = parentId && keptFendleId(rows, parentId)
  if (isAboutItself && newParentId !== undefined) {
    const problem = moveProblem(rows, { ...fendle, name: name ?? fendle.name }, newParentId)
    // The delete of its parent follows, and moves what is still there.
    if (onlyIfIn && problem !== null) return STALE
    refuseIf(problem)
  }
  rows.update(fendles, fendle.id, {
    ...columnsOf(fendles, fields),
    name: isAboutItself ? name?.trim() : undefined,
    parent_id: isAboutItself ? newParentId : undefined,
    client_updated_at: madeAt,
    updated_at: now,
  })
  return APPLIED
}

/** Why a fendle can't go there. */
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

/** Whether a fendle lies somewhere below another one. */
export function isInside(rows: AccountRows, outerId: string, { parent_id }: Fendle): boolean {
  if (parent_id === null) return false
  if (parent_id === outerId) return true
  const parent = liveFendle(rows, parent_id)
  return parent !== null && isInside(rows, outerId, parent)
}

function ruleFendle({ id, parent_id, name }: Fendle): RuleFendle {
  return { id, parentId: parent_id, name }
}

/** With the first number that makes it another name than all of these. */
function nameBeside(name: string, siblings: readonly RuleFendle[]): string {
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
