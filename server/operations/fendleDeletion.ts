import { categories, entity_categories, item_categories } from '@fendles/client/schema/fendleTables'
import { planFendleDelete } from '@fendles/core/fendles/fendleDelete'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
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
  const children = rows.where(categories, '"parent_id" = ? AND "deleted_at" IS NULL', fendle.id)
  const result = planFendleDelete({
    fendle: { id: fendle.id, parentId: fendle.parent_id, name: fendle.name },
    childIds: children.map(({ id }) => id),
    notes: rows.where(item_categories, onFendle, fendle.id).map(({ item_id, assigned_by }) => ({
      itemId: item_id,
      assignedBy: assignedBy(assigned_by),
      links: rows
        .where(item_categories, '"item_id" = ?', item_id)
        .map(({ category_id, deleted_at }) => ({ categoryId: category_id, deletedAt: deleted_at })),
    })),
    places: rows.where(entity_categories, onFendle, fendle.id).map((filing) => ({
      entityId: filing.entity_id,
      assignedBy: assignedBy(filing.assigned_by),
    })),
    inboxId: inboxIdOf(rows),
  })
  if (!result.ok) throw new Refusal(NOT_VALID_CODE, result.problem)

  const { plan } = result
  const changed = { client_updated_at: madeAt, updated_at: now }
  for (const id of plan.reparentedChildIds) {
    rows.update(categories, id, { parent_id: plan.reparentedTo, ...changed })
  }
  for (const itemId of plan.movedToInboxItemIds) {
    if (plan.inboxId) fileNote(context, { noteId: itemId, fendleId: plan.inboxId, by: 'user' })
  }
  for (const { itemId } of plan.removedMemberships) {
    takeNoteOff(context, itemId, fendle.id)
    raiseMembershipRevision(context, itemId)
  }
  const gone = { deleted_at: madeAt, updated_at: now }
  rows.updateWhere(entity_categories, gone, onFendle, fendle.id)
  rows.update(categories, fendle.id, { deleted_at: madeAt, ...changed })
}

function inboxIdOf(rows: AccountRows): string | null {
  const inboxes = rows
    .where(categories, '"parent_id" IS NULL AND "deleted_at" IS NULL')
    .filter(({ name }) => isInboxFendle({ parentId: null, name }))
    .sort((a, b) => compareTexts(a.created_at, b.created_at) || compareTexts(a.id, b.id))
  return inboxes[0]?.id ?? null
}

function assignedBy(stored: string | null): 'user' | 'llm' {
  return stored === 'llm' ? 'llm' : 'user'
}
