import { pairId } from '@fendles/core/schema/pairId'
import { orderNotePair } from '@fendles/core/wire/notePairs'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { ShoppingChange } from '@fendles/core/wire/payloads/shoppingChange'
import { isMove } from '@fendles/core/wire/putsNoteOnFendles'

export type RowReference = { table: string; id: string }

/** The rows that an operation names. Other rows can change too. */
export function rowsTouchedByOp(op: OutboxOp): RowReference[] {
  const { entityId: id } = op
  switch (op.entity) {
    case 'item':
    case 'share_capture':
      return [{ table: 'items', id }]
    case 'correction': {
      const { itemId } = op.payload
      const fendleIds = isMove(op) ? [...op.payload.oldValue, ...op.payload.newValue] : []
      return [
        { table: 'items', id: itemId },
        ...fendleIds.map((fendle) => ({ table: 'item_categories', id: pairId(itemId, fendle) })),
      ]
    }
    case 'shopping_change':
      return rowsOnList(op.payload)
    case 'account_layout':
      return [{ table: 'account_layouts', id: pairId(id, op.payload.name) }]
    case 'note_look':
      return [{ table: 'note_looks', id }]
    case 'smart_fendle':
      return [{ table: 'smart_fendles', id }]
    case 'category':
      return [{ table: 'categories', id }]
    case 'item_category':
      return [{ table: 'item_categories', id: pairId(id, op.payload.categoryId) }]
    case 'entity':
    case 'entity_kind':
      return [{ table: 'entities', id }]
    case 'item_entity':
      return [{ table: 'item_entities', id: pairId(id, op.payload.entityId) }]
    case 'entity_category':
      return [{ table: 'entity_categories', id: pairId(id, op.payload.categoryId) }]
    case 'task_action':
      return op.payload.operations.flatMap((inner) => rowsTouchedByOp(inner))
    case 'recipe_action': {
      const { operations, shopping } = op.payload
      return [...operations.flatMap(rowsTouchedByOp), ...(shopping ? rowsOnList(shopping) : [])]
    }
    case 'recipe_record':
      return [{ table: 'recipe_records', id }]
    case 'attachment':
      return [{ table: 'attachments', id }]
    case 'recording':
      return [{ table: 'recordings', id }]
    case 'note_text_change':
      return [{ table: 'note_text_changes', id }]
    case 'suggestion_decision':
      return [{ table: 'category_suggestions', id }]
    case 'merge_decision':
      return [{ table: 'merge_suggestions', id }]
    case 'delete_decision':
      return [{ table: 'delete_suggestions', id }]
    case 'named_thing_verdict':
      return [{ table: 'named_things', id }]
    case 'keep_offer_decision':
    case 'keep_offer_mark':
      return [{ table: 'keep_offers', id }]
    case 'note_pair': {
      const { noteA, noteB } = orderNotePair(op.entityId, op.payload.otherItemId)
      return [{ table: 'note_pairs', id: pairId(noteA, noteB) }]
    }
    case 'fendle_suggestion_decision':
      return [{ table: 'shared_fendle_suggestions', id: pairId(id, op.payload.categoryId) }]
    case 'connection':
      return [{ table: 'connections', id }]
    case 'synced_record':
      return [{ table: 'synced_records', id }]
  }
}

function rowsOnList({ writes }: ShoppingChange): RowReference[] {
  return writes.map(({ table, id }) => ({ table, id }))
}
