import { planFendleDelete } from '@fendles/core/fendles/fendleDelete'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import type { FendleId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { NOT_VALID_CODE } from '@fendles/core/wire/refusals'
import type { AccountRows } from '../storage/accountRows'
import type { Fendle } from './fendleTwins'
import { fileNote, raiseMembershipRevision, takeNoteOff } from './noteFilings'
import { type OperationContext, Refusal } from './outcome'

/** Deletes a fendle. What other devices put on it meanwhile moves up or to the Inbox too. */
export function deleteFendle(context: OperationContext, fendle: Fendle): void {
  const { rows, now, madeAt } = context
  const onFendle = '"category_id" = ? AND "deleted_at" IS NULL'
  const inFendle = '"parent_id" IS ? AND "deleted_at" IS NULL'
  const result = planFendleDelete({
    fendle: { id: fendle.id, parentId: fendle.parent_id, name: fendle.name },
    children: rows.where(fendles, inFendle, fendle.id),
    siblings: rows.where(fendles, inFendle, fendle.parent_id),
    notes: rows.where(noteFilings, onFendle, fendle.id).map(({ item_id, assigned_by }) => ({
      noteId: item_id,
      assignedBy: assignedBy(assigned_by),
      links: rows
        .where(noteFilings, '"item_id" = ?', item_id)
        .map(({ category_id, deleted_at }) => ({ fendleId: category_id, deletedAt: deleted_at })),
    })),
    things: rows.where(thingFilings, onFendle, fendle.id).map((filing) => ({
      thingId: filing.entity_id,
      assignedBy: assignedBy(filing.assigned_by),
    })),
    inboxId: inboxIdOf(rows),
  })
  if (!result.ok) throw new Refusal(NOT_VALID_CODE, result.problem)

  const { plan } = result
  const changed = { client_updated_at: madeAt, updated_at: now }
  for (const id of plan.reparentedChildIds) {
    rows.update(fendles, id, { parent_id: plan.reparentedTo, ...changed })
  }
  for (const { id, name } of plan.renamedChildren) rows.update(fendles, id, { name })
  for (const noteId of plan.movedToInboxNoteIds) {
    if (plan.inboxId) fileNote(context, { noteId, fendleId: plan.inboxId, by: 'user' })
  }
  for (const { noteId } of plan.removedNoteFilings) {
    takeNoteOff(context, noteId, fendle.id)
    raiseMembershipRevision(context, noteId)
  }
  const gone = { deleted_at: madeAt, updated_at: now }
  rows.updateWhere(thingFilings, gone, onFendle, fendle.id)
  rows.update(fendles, fendle.id, { deleted_at: madeAt, ...changed })
}

export function inboxIdOf(rows: AccountRows): FendleId | null {
  const inboxes = rows
    .where(fendles, '"parent_id" IS NULL AND "deleted_at" IS NULL')
    .filter(({ name }) => isInboxFendle({ parentId: null, name }))
    .sort((a, b) => compareTexts(a.created_at, b.created_at) || compareTexts(a.id, b.id))
  return inboxes[0]?.id ?? null
}

function assignedBy(stored: string | null): 'user' | 'llm' {
  return stored === 'llm' ? 'llm' : 'user'
}
