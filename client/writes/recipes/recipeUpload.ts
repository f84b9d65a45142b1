import type { Table } from '@fendles/core/schema/defineTable'
import { isSameValue } from '@fendles/core/values/isSameValue'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { THING_CHANGED_CODE } from '@fendles/core/wire/refusals'
import type { LibraryTransaction, SqlRow } from '../../database/port'
import { decodeRow } from '../../reads/decodeRow'
import { tableByName } from '../../schema/tables'
import type { HoldRule } from '../holdRule'
import { rowsTouchedByOp } from '../rowsTouchedByOp'
import { runWriteIn, type WriteContext } from '../runWrite'
import type { SettleStep } from '../settleStep'
import {
  clearRecipeActionSnapshot,
  type RecipeActionSnapshot,
  readRecipeActionSnapshot,
  readStoredRow,
} from './recipeActionSnapshot'
import { hasChangeToReview, isCookingRecord } from './writeRecipeRecord'

type RecipeOp = Extract<OutboxOp, { entity: 'recipe_record' | 'recipe_action' }>

/**
 * Recipe changes are sent in order, because each depends on earlier changes to the recipe, its tasks and linked notes.
 */
export const recipeOrder: HoldRule = {
  mustFollow(later, earlier) {
    if (!isRecipeOp(later) && !isRecipeOp(earlier)) return false
    const ids = idsIn(earlier)
    return [...idsIn(later), ...notesLinkedBy(later)].some((id) => ids.includes(id))
  },
}

export const settleRecipeChange: SettleStep = {
  /**
   * After a refusal, later changes to the recipe are refused too, so that the person can review all of them together.
   * Only changes made while cooking are still sent.
   */
  async refuseUnsent(tx, op) {
    if (!isRecipeOp(op) || recordsIn(op).every(isCookingRecord)) return null
    if (!(await hasChangeToReview(tx, op.payload.recipeId))) return null
    const message = 'An earlier recipe edit conflicted. Review these changes together.'
    return { reason: 'server_refused', code: THING_CHANGED_CODE, message }
  },
  async sent(tx, { entity, opId }) {
    if (entity === 'recipe_action') await clearRecipeActionSnapshot(tx, opId)
  },
  async refused(tx, { entity, opId }) {
    if (entity === 'recipe_action') await restoreRefusedRecipeAction(tx, opId)
  },
  /**
   * The person isn't told about these refusals: timers and cooking sessions are soon out of date,
   * and automatic nutrition data will be found again.
   */
  isNoLoss: (op) =>
    isRecipeOp(op) &&
    (isFinishedCookWithoutNote(op) ||
      recordsIn(op).every(
        ({ kind, foodOrigin }) =>
          kind === 'timer' ||
          kind === 'cooking_session' ||
          (kind === 'nutrition_evidence' && foodOrigin === 'automatic'),
      )),
}

/**
 * Whether an operation records that a cooking session is finished, but has no `note`. The server
 * refuses it if another device has already finished that session, so nothing is lost.
 */
function isFinishedCookWithoutNote(op: RecipeOp): boolean {
  if (op.entity !== 'recipe_record' || op.op === 'delete') return false
  const { content, seen } = op.payload
  const isNew = !seen || seen.deleted
  return isNew && content.kind === 'occurrence' && content.sessionId !== null && !content.note
}

function isRecipeOp(op: OutboxOp): op is RecipeOp {
  return op.entity === 'recipe_record' || op.entity === 'recipe_action'
}

function recordsIn(op: RecipeOp) {
  const parts = op.entity === 'recipe_action' ? op.payload.operations : [op]
  return parts.map((part) =>
    part.entity === 'recipe_record' ? part.payload.content : { kind: '' },
  )
}

/** The ids of all rows that an operation changes or only checks. */
function idsIn(op: OutboxOp): string[] {
  const ids = rowsTouchedByOp(op).map(({ id }) => id)
  if (!isRecipeOp(op)) return ids
  const preconditions = op.entity === 'recipe_action' ? op.payload.taskPreconditions : []
  return [op.payload.recipeId, ...preconditions.map(({ id }) => id), ...ids]
}

function notesLinkedBy(op: OutboxOp): string[] {
  if (op.entity !== 'recipe_action') return []
  const links = op.payload.operations.filter(({ entity }) => entity === 'item_entity')
  return links.map(({ entityId }) => entityId)
}

/**
 * Reverts what a refused action changed, except for rows that have changed since. The sync engine also reverts
 * refused changes, but only once the upload queue is empty.
 */
async function restoreRefusedRecipeAction(tx: LibraryTransaction, opId: string): Promise<void> {
  const snapshot = await readRecipeActionSnapshot(tx, opId)
  if (!snapshot) return
  await runWriteIn(tx, revertAction, [snapshot])
  await clearRecipeActionSnapshot(tx, opId)
}

/**
 * Uses a bulk write, so that the rows aren't uploaded. The server refused the action and has
 * nothing to revert.
 */
function revertAction(ctx: WriteContext, { rows }: RecipeActionSnapshot): Promise<void> {
  return ctx.bulk(async () => {
    for (const { ref, before, after } of rows) {
      const table = tableByName(ref.table)
      if (!table || !isSameRow(table, await readStoredRow(ctx.tx, ref), after)) continue
      if (before) await ctx.upsert(table, before)
      else await ctx.remove(table, ref.id)
    }
  })
}

function isSameRow(table: Table, one: SqlRow | null, other: SqlRow | null): boolean {
  return isSameValue(one && decodeRow(table, one), other && decodeRow(table, other))
}
