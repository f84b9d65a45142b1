import { FENDLE_GONE_PROBLEM, fendleMoveProblem } from '@fendles/core/fendles/fendleRules'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import type { FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../../database/port'
import type { WriteContext } from '../runWrite'
import { changeFendle } from './changeFendle'
import { FENDLE_CHANGED_SINCE, FendleRuleError, refuseIf } from './fendleRuleError'
import { depthAfterMove, fendleIdsInside, liveFendle, liveFendlesUnder } from './liveFendles'

type FendlePosition = {
  parentId: FendleId | null
  /** The fendle is inserted before this sibling, or last if there is none. */
  beforeId?: string | null
  /** For undo: the move fails if the fendle no longer has this parent. */
  from?: FendleId | null
}

/** Returns the previous position, for undo. */
export async function moveFendle(
  ctx: WriteContext,
  { fendleId, parentId, beforeId, from }: FendlePosition & { fendleId: FendleId },
): Promise<FendlePosition> {
  const { tx } = ctx
  const fendle = await liveFendle(tx, fendleId)
  if (!fendle) throw new FendleRuleError(FENDLE_GONE_PROBLEM)
  refuseIf(from === undefined || from === fendle.parentId ? null : FENDLE_CHANGED_SINCE)
  refuseIf(
    fendleMoveProblem({
      fendle,
      newParentId: parentId,
      newParent: parentId === null ? null : await liveFendle(tx, parentId),
      newParentIsInsideFendle:
        parentId !== null && (await fendleIdsInside(tx, fendleId)).includes(parentId),
      siblings: await liveFendlesUnder(tx, parentId),
      levels: await depthAfterMove(tx, parentId, [fendleId]),
    }),
  )
  const oldOrder = await childrenInOrder(tx, fendle.parentId)
  const next = oldOrder[oldOrder.findIndex(({ id }) => id === fendleId) + 1]

  const others = (await childrenInOrder(tx, parentId)).filter(({ id }) => id !== fendleId)
  const slot = others.findIndex(({ id }) => id === beforeId)
  const order = others.toSpliced(slot < 0 ? others.length : slot, 0, { id: fendleId, slot: -1 })
  const isElsewhere = parentId !== fendle.parentId
  for (const [sortOrder, sibling] of order.entries()) {
    if (sibling.id === fendleId) {
      await changeFendle(ctx, fendleId, isElsewhere ? { parentId, sortOrder } : { sortOrder })
    } else if (sibling.slot !== sortOrder) {
      await changeFendle(ctx, sibling.id, { sortOrder })
    }
  }
  return { parentId: fendle.parentId, beforeId: next?.id ?? null, from: parentId }
}

/** `siblingIds` is the order on the screen. If it is out of date, the move fails. */
export async function moveFendleAmongSiblings(
  ctx: WriteContext,
  move: { fendleId: FendleId; direction: 'up' | 'down'; siblingIds: readonly string[] },
): Promise<void> {
  const { fendleId, direction, siblingIds } = move
  const fendle = await liveFendle(ctx.tx, fendleId)
  if (!fendle) throw new FendleRuleError(FENDLE_GONE_PROBLEM)
  refuseIf(isInboxFendle(fendle) ? 'The Inbox keeps its place.' : null)
  const siblings = await childrenInOrder(ctx.tx, fendle.parentId)
  const isOrderCurrent = siblings.map(({ id }) => id).join() === siblingIds.join()
  refuseIf(isOrderCurrent ? null : 'The fendles changed. Open the full fendle list and try again.')

  const slot = siblingIds.indexOf(fendleId)
  const isAtEnd = slot === (direction === 'up' ? 0 : siblingIds.length - 1)
  if (isAtEnd) return
  const beforeId = siblingIds[direction === 'up' ? slot - 1 : slot + 2]
  await moveFendle(ctx, { fendleId, parentId: fendle.parentId, beforeId })
}

function childrenInOrder(
  tx: LibraryReader,
  parentId: string | null,
): Promise<{ id: FendleId; slot: number }[]> {
  return tx.getAll(
    Sql`SELECT id, sort_order AS slot FROM categories
    WHERE parent_id IS ? AND deleted_at IS NULL ORDER BY sort_order, id`,
    [parentId],
  )
}
