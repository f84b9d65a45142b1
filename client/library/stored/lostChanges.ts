import { derivedId } from '@fendles/core/ids/derivedId'
import { sha256Hex } from '@fendles/core/ids/digests'
import { idFrom } from '@fendles/core/ids/recordId'
import { camelCase } from '@fendles/core/schema/camelCase'
import type { ColumnKind } from '@fendles/core/schema/column'
import type { Table } from '@fendles/core/schema/defineTable'
import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { recordings, thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import type { SqlValue } from '@fendles/core/schema/storedValues'
import { things } from '@fendles/core/schema/things'
import { parsedJson } from '@fendles/core/values/parsedJson'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { SqlRow } from '../../database/port'
import type { StoredOp } from '../../schema/uploadQueue'
import {
  currentDocument,
  documentOf,
  type NoteTexts,
  readStoredDocument,
  textsOf,
} from '../../writes/note-document/storedDocument'
import { parseWireOp, storedOpOf } from '../../writes/operations'
import { rowsTouchedByOp } from '../../writes/rowsTouchedByOp'
import type { StoredLibrary } from './storedLibrary'
import { readStoredOps } from './storedOps'

// If a damaged library file has lost queued operations or typing, its rows still show the changes.
// Comparing them with the server's rows, which the sync engine stores, tells what to send again.

/** `idColumn` contains the operation's `entityId`. */
type Creation = { table: Table; entity: OutboxOp['entity']; idColumn: string }

/** The operations that create rows, ordered so that a row comes before those that refer to it. */
const CREATING_OPERATIONS: Creation[] = [
  { table: fendles, entity: 'category', idColumn: 'id' },
  { table: notes, entity: 'item', idColumn: 'id' },
  { table: things, entity: 'entity', idColumn: 'id' },
]
const LINKING_OPERATIONS: Creation[] = [
  { table: recordings, entity: 'recording', idColumn: 'id' },
  { table: noteFilings, entity: 'item_category', idColumn: 'item_id' },
  { table: thingFilings, entity: 'entity_category', idColumn: 'entity_id' },
  { table: thingLinks, entity: 'item_entity', idColumn: 'item_id' },
]

/** Returns the readable part of the queue, plus operations for new rows and text that the server doesn't have. */
export async function withLostChanges(
  older: StoredLibrary,
  queue: StoredOp[],
): Promise<StoredOp[]> {
  if (older.damagedTables.size === 0 || !(await hasServersRows(older))) return queue
  const ops = await readStoredOps(older, queue)
  const newRows = await findNewRows(older, CREATING_OPERATIONS, ops)
  const newLinks = await findNewRows(older, LINKING_OPERATIONS, ops)
  return [...inOrder(newRows, queue), ...newLinks, ...(await findNewText(older, ops))]
}

/** Places the creation of each row before later changes, because those may refer to it. */
function inOrder(newRows: StoredOp[], queue: StoredOp[]): StoredOp[] {
  const waiting = newRows.toSorted((a, b) => (a.clientUpdatedAt < b.clientUpdatedAt ? -1 : 1))
  const ordered = queue.flatMap((op) => {
    const later = waiting.findIndex((row) => row.clientUpdatedAt > op.clientUpdatedAt)
    return [...waiting.splice(0, later === -1 ? waiting.length : later), op]
  })
  return [...ordered, ...waiting]
}

/** Whether the server's rows were downloaded. Without them, every row would look new. */
async function hasServersRows(older: StoredLibrary): Promise<boolean> {
  const found = await older.get<{ known: number | null }>(
    Sql`SELECT min(last_applied_op) > 0 AS known FROM ps_buckets WHERE last_op > 0`,
  )
  return found?.known === 1
}

async function findNewRows(
  older: StoredLibrary,
  kinds: Creation[],
  readable: readonly OutboxOp[],
): Promise<StoredOp[]> {
  // The operation that created a row has the row's `created_at` as its time. If that operation is
  // still readable, the row needs no new one.
  const knownChanges = new Set(
    readable.flatMap((op) =>
      rowsTouchedByOp(op).map(({ table, id }) => `${table} ${id} ${op.clientUpdatedAt}`),
    ),
  )
  const ops: StoredOp[] = []
  for (const { table, entity, idColumn } of kinds) {
    await forEachRow(older, table, async (row, server) => {
      if (!server.isNew || knownChanges.has(`${table.name} ${row.id} ${row.created_at}`)) return
      const payload = payloadOf(table, row)
      if (table === notes) {
        // Typing is sent separately, and is based on the text that the note was created with.
        const texts = (await readTexts(older, row))?.confirmed
        Object.assign(payload, texts && { content: texts.body, title: texts.title || undefined })
        // Makes the server ignore the operation if it already has the note.
        payload.initialDocument = true
      }
      ops.push(...operation({ entity, entityId: row[idColumn], payload, madeAt: row.created_at }))
    })
  }
  return ops
}

/** Finds note text that the server doesn't have and that isn't waiting to be sent. */
async function findNewText(
  older: StoredLibrary,
  readable: readonly OutboxOp[],
): Promise<StoredOp[]> {
  const knownTexts = new Map<unknown, NoteTexts>()
  for (const { entity, entityId, op, payload } of readable) {
    if (entity !== 'item' || op !== 'upsert' || payload.content === undefined) continue
    knownTexts.set(entityId, { title: payload.title ?? '', body: payload.content })
  }
  const ops: StoredOp[] = []
  await forEachRow(older, notes, async (row, server) => {
    const shown = textsOfRow(row)
    if (isSame(shown, textsOfRow(server)) || isGarbled(shown)) return
    if (!(await isChangedHere(older, row, server))) return
    const typed = (await readTexts(older, row))?.typed
    const sent = typed ?? knownTexts.get(row.id) ?? (server.isShown ? textsOfRow(server) : null)
    if (!sent || isSame(shown, sent)) return
    const payload = {
      ...(shown.body !== sent.body && { content: shown.body, contentBase: sent.body }),
      ...(shown.title !== sent.title && { title: shown.title, titleBase: sent.title }),
    }
    const madeAt = row.client_updated_at
    ops.push(...operation({ entity: 'item', entityId: row.id, payload, madeAt }))
  })
  return ops
}

type ServersRow = Record<'title' | 'content' | 'updated_at', string | null> & {
  id: string
  isNew: 0 | 1
  /** 1 if the sync engine has already written the server's row to the app's table. */
  isShown: 0 | 1 | null
}

/** If nobody changed the row on this device, different text means damage and mustn't reach the server. */
async function isChangedHere(older: StoredLibrary, row: SqlRow, server: ServersRow) {
  const sql = Sql`SELECT updated_at AS time FROM note_text_docs WHERE item_id = ?`
  const confirmed = await older.get<{ time: string }>(sql, [String(row.id)])
  const since = confirmed?.time ?? server.updated_at ?? ''
  return row.updated_at !== server.updated_at && String(row.updated_at) > since
}

/** Visits all rows that aren't deleted, each with the server's version. */
async function forEachRow(
  older: StoredLibrary,
  table: Table,
  visit: (row: SqlRow, server: ServersRow) => Promise<void>,
): Promise<void> {
  await older.forEachPart(table.name, async (rows) => {
    const found = await older.getAll<ServersRow>(
      Sql`SELECT id, isNew, isShown, data ->> 'title' AS title, data ->> 'content' AS content,
        data ->> 'updated_at' AS updated_at
      FROM (SELECT j.value AS id, o.row_id IS NULL AS isNew, o.op_id <= b.last_applied_op AS isShown,
          iif(json_valid(o.data), o.data, '{}') AS data
        FROM json_each(?) j LEFT JOIN ps_oplog o ON o.row_type = ? AND o.row_id = j.value
          LEFT JOIN ps_buckets b ON b.id = o.bucket)`,
      [JSON.stringify(rows.map(({ id }) => id)), table.sync?.serverTable ?? table.name],
    )
    const servers = new Map(found.map((server) => [server.id, server]))
    for (const row of rows) {
      const server = servers.get(String(row.id))
      // If the server's rows can't be read, it is unknown which rows are new.
      if (server && row.deleted_at === null) await visit(row, server)
    }
  })
}

/**
 * `confirmed` is the text that the server last confirmed, or the first text of a new note. `typed`
 * also includes later typing.
 */
async function readTexts(
  older: StoredLibrary,
  { id }: SqlRow,
): Promise<{ confirmed: NoteTexts; typed: NoteTexts } | null> {
  const stored = await readStoredDocument(older, idFrom(String(id)))
  if (stored.confirmed.length === 0) return null
  try {
    return {
      confirmed: textsOf(documentOf(stored.confirmed)),
      typed: textsOf(currentDocument(stored)),
    }
  } catch {
    return null
  }
}

function textsOfRow({ title, content }: SqlRow | ServersRow): NoteTexts {
  return { title: String(title ?? ''), body: String(content ?? '') }
}

const isSame = (a: NoteTexts, b: NoteTexts) => a.title === b.title && a.body === b.body

/** Damaged text contains zero bytes or invalid characters. */
const isGarbled = ({ title, body }: NoteTexts) =>
  ['\0', '\uFFFD'].some((character) => title.includes(character) || body.includes(character))

const SENT_AS: Partial<Record<ColumnKind, (value: SqlValue) => unknown>> = {
  boolean: (value) => value === 1,
  json: parsedJson,
}

function payloadOf(table: Table, row: SqlRow): Record<string, unknown> {
  const payload: Record<string, unknown> = {}
  for (const [column, { spec }] of Object.entries(table.columns)) {
    const value = row[column] ?? null
    if (!spec.writable || value === null) continue
    payload[camelCase(column)] = SENT_AS[spec.kind]?.(value) ?? value
  }
  return payload
}

type Change = { entity: string; entityId: unknown; payload: object; madeAt: unknown }

/** Returns an empty list if the row is too damaged for a valid operation. */
function operation({ madeAt, ...change }: Change): StoredOp[] {
  try {
    // A derived id, so that the server ignores the second copy if the app is killed and this runs again.
    const opId = derivedId(sha256Hex(JSON.stringify([change, madeAt])))
    const op = { ...change, op: 'upsert', opId, clientUpdatedAt: madeAt }
    return [storedOpOf(parseWireOp(op))]
  } catch {
    return []
  }
}
