import { joinSql, Sql } from '@fendles/core/schema/sql'
import { WriteContractError } from '@fendles/core/schema/writeContractError'
import { batchesOf } from '@fendles/core/values/batchesOf'
import { type OutboxOp, outboxOpSchema } from '@fendles/core/wire/operations'
import { unknownFields } from '@fendles/core/wire/unknownFields'
import type { LibraryTransaction } from '../database/port'
import { ADD_OPS_SQL, entriesOf, type StoredOp } from '../schema/uploadQueue'

const BULK_ROWS_PER_STATEMENT = 50

export type ParseOptions = {
  /** Drops fields that `outboxOpSchema` lacks, instead of failing. Used in release builds. */
  dropUnknownFields?: boolean
}

/** Fails if `outboxOpSchema` lacks a field, because that field would never reach the server. */
export function parseWireOp(op: unknown, { dropUnknownFields }: ParseOptions = {}): OutboxOp {
  const read = outboxOpSchema.parse(op)
  const [unknown] = dropUnknownFields ? [] : unknownFields(op, read)
  if (unknown === undefined) return read
  throw new WriteContractError(
    `"${read.entity}" operations carry no ${unknown}, so it would never reach the server. If phones may set that column, declare it writable.`,
  )
}

export type NoteChange = Extract<OutboxOp, { entity: 'item'; op: 'upsert' }>

/** Only the operation that creates a note has a `source`. */
export function makesNote(op: OutboxOp): op is NoteChange {
  return op.entity === 'item' && op.op === 'upsert' && op.payload.source !== undefined
}

/** An update without fields restores a deleted note. */
export function restoresNote(op: OutboxOp): op is NoteChange {
  return op.entity === 'item' && op.op === 'upsert' && Object.keys(op.payload).length === 0
}

/**
 * The id of the thing that an operation is about. Operations on the same thing are sent in order, even if they are in
 * different queues.
 */
export function thingIdOfOp(op: OutboxOp): string | null {
  switch (op.entity) {
    case 'entity':
    case 'entity_kind':
    case 'entity_category':
      return op.entityId
    case 'item_entity':
      return op.payload.entityId
    case 'recipe_record':
    case 'recipe_action':
      return op.payload.recipeId
    case 'synced_record':
      return op.payload.localId || null
    default:
      return null
  }
}

/**
 * A key for the calendar connection or synced record that an operation is about. Operations with
 * the same key are sent in order.
 */
export function rowKeyOfOp({ entity, entityId }: OutboxOp): string | null {
  return entity === 'synced_record' || entity === 'connection' ? `${entity}:${entityId}` : null
}

export function storedOpOf(op: OutboxOp): StoredOp {
  return { ...op, payload: JSON.stringify(op.payload) }
}

export function insertOps(tx: LibraryTransaction, ops: readonly OutboxOp[]): Promise<void> {
  return insertStoredOps(tx, ops.map(storedOpOf))
}

/** Adds operations to the main upload queue. */
export async function insertStoredOps(
  tx: LibraryTransaction,
  ops: readonly StoredOp[],
): Promise<void> {
  await tx.execute(ADD_OPS_SQL, [entriesOf(ops)])
}

/** Adds operations to the bulk queue, which is sent separately from the main queue. */
export async function insertBulkOps(
  tx: LibraryTransaction,
  ops: OutboxOp[],
  createdAt: string,
): Promise<void> {
  for (const batch of batchesOf(ops, BULK_ROWS_PER_STATEMENT)) {
    await tx.execute(
      Sql`INSERT INTO bulk_ops (op_id, entity, entity_id, op, payload, client_updated_at, created_at, event_key, row_key)
       VALUES ${joinSql(batch.map(() => Sql`(?, ?, ?, ?, ?, ?, ?, ?, ?)`))}`,
      batch.flatMap((op) => [
        op.opId,
        op.entity,
        op.entityId,
        op.op,
        JSON.stringify(op.payload),
        op.clientUpdatedAt,
        createdAt,
        thingIdOfOp(op),
        rowKeyOfOp(op),
      ]),
    )
  }
}
