import { quoteText, Sql } from '@fendles/core/schema/sql'
import { bulk_ops } from './deviceTables'

// Operations wait for upload in two queues: those of bulk writes in `bulk_ops`, all others in the main queue, which
// belongs to the sync engine. Only this file knows the main queue's format. Its entries are operations, and marks, which
// triggers add for each changed row. Entries of the same transaction share a `tx_id`.

export const MAIN_QUEUE = 'ps_crud'
/** The tables of both queues, for listeners. */
export const UPLOAD_QUEUES = [MAIN_QUEUE, bulk_ops.name]

export const MAIN_QUEUE_SQL = Sql`ps_crud`

/** The type of operations. The type of a mark is the name of the row's table. */
const OP_TYPE = 'client_ops'
const IS_OP_SQL = Sql`data ->> '$.type' = ${quoteText(OP_TYPE)}`

/** An operation as stored in the library, possibly by an earlier version of the app. */
export type StoredOp = {
  opId: string
  entity: string
  entityId: string
  op: string
  payload: string
  clientUpdatedAt: string
}

/** Selects a `StoredOp` from one of the queues, or from `refused_writes`. */
export const STORED_OP_COLUMNS_SQL = Sql`op_id AS opId, entity, entity_id AS entityId, op, payload, client_updated_at AS clientUpdatedAt`

/** The operations in the main queue, to select from. `entry` is their position. */
export const MAIN_OPS_SQL = Sql`(SELECT id AS entry, tx_id, data ->> '$.id' AS op_id,
    data ->> '$.data.entity' AS entity, data ->> '$.data.entity_id' AS entity_id,
    data ->> '$.data.op' AS op, data ->> '$.data.payload' AS payload,
    data ->> '$.data.client_updated_at' AS client_updated_at
  FROM ${MAIN_QUEUE_SQL} WHERE ${IS_OP_SQL})`

/**
 * The operations in both queues, to select from. Live reads of what is never written in bulk use `MAIN_OPS_SQL`, so that
 * they don't run again whenever the phone's calendar is read.
 */
export const QUEUED_OPS_SQL = Sql`(
  SELECT NULL AS entry, op_id, entity, entity_id, op, payload, client_updated_at FROM bulk_ops
  UNION ALL
  SELECT entry, op_id, entity, entity_id, op, payload, client_updated_at FROM ${MAIN_OPS_SQL})`

/** Null if the main queue is empty. */
export const NEWEST_ENTRY_SQL = Sql`SELECT max(id) AS entry FROM ${MAIN_QUEUE_SQL}`

export const HAS_MARKS_AFTER_ENTRY_SQL = Sql`SELECT 1 FROM ${MAIN_QUEUE_SQL} WHERE id > ? AND NOT ${IS_OP_SQL} LIMIT 1`

/** Selects at least the given number of entries, without splitting a transaction. The parameter is that number less one. */
export const FIRST_ENTRIES_SQL = Sql`WITH last AS (SELECT id, tx_id FROM ${MAIN_QUEUE_SQL} ORDER BY id LIMIT 1 OFFSET ?)
  SELECT id AS entry, tx_id, data FROM ${MAIN_QUEUE_SQL} WHERE id < ifnull(
    (SELECT min(p.id) FROM ${MAIN_QUEUE_SQL} p, last WHERE p.id > last.id AND p.tx_id != last.tx_id),
    9e18) ORDER BY id`

/** Selects the marked rows of a table. `createdIn` is the transaction that created the row, or null. */
export const MARKED_ROWS_SQL = Sql`SELECT data ->> '$.id' AS id,
    max(iif(data ->> '$.op' = 'PUT', tx_id, NULL)) AS createdIn
  FROM ${MAIN_QUEUE_SQL} WHERE data ->> '$.type' = ? GROUP BY 1`

export type MarkedChange = 'PUT' | 'PATCH' | 'DELETE'

/** Records that a row changed. */
export type Mark = { change: MarkedChange; table: string; id: string }

/** Damaged operations can lack everything except their id. */
type QueuedEntry = { op: Pick<StoredOp, 'opId'> & Partial<StoredOp> } | { mark: Mark }

/** Reads the `data` of an entry. */
export function readEntry(data: string): QueuedEntry {
  const { op: change, type, id, data: fields } = JSON.parse(data)
  if (type !== OP_TYPE) return { mark: { change, table: type, id } }
  const { entity, entity_id: entityId, op, payload, client_updated_at } = fields ?? {}
  return { op: { opId: id, entity, entityId, op, payload, clientUpdatedAt: client_updated_at } }
}

/** Adds operations. The parameter comes from `entriesOf`. */
export const ADD_OPS_SQL = Sql`INSERT INTO powersync_crud (op, id, type, data)
  SELECT 'PUT', value ->> 'id', ${quoteText(OP_TYPE)}, value -> 'data' FROM json_each(?)`

export function entriesOf(ops: readonly StoredOp[]): string {
  const entries = ops.map(({ opId, entity, entityId, op, payload, clientUpdatedAt }) => ({
    id: opId,
    data: { entity, entity_id: entityId, op, payload, client_updated_at: clientUpdatedAt },
  }))
  return JSON.stringify(entries)
}

/** Adds marks for a JSON list of rows, each with its `id` and the server's name of its table. */
export const ADD_MARKS_SQL = Sql`INSERT INTO powersync_crud (op, id, type, data)
  SELECT 'PATCH', value ->> 'id', value ->> 'table', '{}' FROM json_each(?)`

/** Adds a mark, in a trigger. Changing this text changes `schemaFingerprint`. */
export function addMarkSql(change: MarkedChange, table: string): Sql {
  const type = quoteText(table)
  if (change === 'DELETE')
    return Sql`INSERT INTO powersync_crud(op, id, type) VALUES ('DELETE', OLD."id", ${type})`
  return Sql`INSERT INTO powersync_crud(op, id, type, data) VALUES (${quoteText(change)}, NEW."id", ${type}, '{}')`
}

export const REMOVE_ENTRIES_SQL = Sql`DELETE FROM ${MAIN_QUEUE_SQL} WHERE id IN (SELECT value FROM json_each(?))`

export const REMOVE_ENTRIES_AFTER_SQL = Sql`DELETE FROM ${MAIN_QUEUE_SQL} WHERE id > ?`

/** Removes the marks of these transactions, unless they still have operations in the queue. */
export const REMOVE_MARKS_WITHOUT_OPS_SQL = Sql`DELETE FROM ${MAIN_QUEUE_SQL}
  WHERE tx_id IN (SELECT value FROM json_each(?))
    AND tx_id NOT IN (SELECT tx_id FROM ${MAIN_OPS_SQL} WHERE tx_id IS NOT NULL)`
