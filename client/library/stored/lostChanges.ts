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
import {
  documentOf,
  type NoteTexts,
  readStoredDocument,
  textsOf,
} from '../../writes/note-document/storedDocument'
import { parseWireOp, type QueueEntry, queueEntryOf } from '../../writes/operations'
import { rowsTouchedByOp } from '../../writes/rowsTouchedByOp'
import type { StoredLibrary } from './storedLibrary'
import { readStoredOps } from './storedOps'

// Some operations or typing of a damaged file can't be read any more. What they did still shows in
// its rows, beside what the sync engine keeps of the server's.

type Made = { table: Table; entity: OutboxOp['entity']; named: string }

/** How the server hears of new rows, those first that others refer to. */
const MADE: Made[] = [
  { table: fendles, entity: 'category', named: 'id' },
  { table: notes, entity: 'item', named: 'id' },
  { table: things, entity: 'entity', named: 'id' },
]
const PUT_TOGETHER: Made[] = [
  { table: recordings, entity: 'recording', named: 'id' },
  { table: noteFilings, entity: 'item_category', named: 'item_id' },
  { table: thingFilings, entity: 'entity_category', named: 'entity_id' },
  { table: thingLinks, entity: 'item_entity', named: 'item_id' },
]

/** The readable part of the queue, with operations for new rows and words that the server lacks. */
export async function withLostChanges(
  older: StoredLibrary,
  queue: QueueEntry[],
): Promise<QueueEntry[]> {
  if (older.damagedTables.size === 0 || !(await hasServersRows(older))) return queue
  const ops = await readStoredOps(older, queue)
  const made = await findNewRows(older, MADE, ops)
  const putTogether = await findNewRows(older, PUT_TOGETHER, ops)
  return [...inOrder(made, queue), ...putTogether, ...(await findNewText(older, ops))]
}

/** Whatever was done with a new row comes after it. */
function inOrder(made: QueueEntry[], queue: QueueEntry[]): QueueEntry[] {
  const timeOf = ({ data }: QueueEntry) => data.client_updated_at
  const waiting = made.toSorted((a, b) => (timeOf(a) < timeOf(b) ? -1 : 1))
  const ordered = queue.flatMap((entry) => {
    const later = waiting.findIndex((row) => timeOf(row) > timeOf(entry))
    return [...waiting.splice(0, later === -1 ? waiting.length : later), entry]
  })
  return [...ordered, ...waiting]
}

/**
 * Rows that came over from another file look as if they had been made here, until the sync engine has
 * the server's own.
 */
async function hasServersRows(older: StoredLibrary): Promise<boolean> {
  const found = await older.get<{ known: number | null }>(
    Sql`SELECT min(last_applied_op) > 0 AS known FROM ps_buckets WHERE last_op > 0`,
  )
  return found?.known === 1
}

async function findNewRows(
  older: StoredLibrary,
  kinds: Made[],
  readable: readonly OutboxOp[],
): Promise<QueueEntry[]> {
  // The operation that makes a row has its time. Later ones about it may be left without that one.
  const told = new Set(
    readable.flatMap((op) =>
      rowsTouchedByOp(op).map(({ table, id }) => `${table} ${id} ${op.clientUpdatedAt}`),
    ),
  )
  const ops: QueueEntry[] = []
  for (const { table, entity, named } of kinds) {
    await forEachRow(older, table, async (row, server) => {
      if (!server.isNew || told.has(`${table.name} ${row.id} ${row.created_at}`)) return
      const payload = payloadOf(table, row)
      if (table === notes) {
        // The typing since follows by itself, and builds on the words that the note was made with.
        const texts = (await readTexts(older, row))?.made
        Object.assign(payload, texts && { content: texts.body, title: texts.title || undefined })
        payload.initialDocument = true // If the server has the note after all, this changes nothing.
      }
      ops.push(...operation({ entity, entityId: row[named], payload, madeAt: row.created_at }))
    })
  }
  return ops
}

/** What was typed, or changed as a whole, shows in the note's row too. */
async function findNewText(
  older: StoredLibrary,
  readable: readonly OutboxOp[],
): Promise<QueueEntry[]> {
  const told = new Map<unknown, NoteTexts>()
  for (const { entity, entityId, op, payload } of readable) {
    if (entity !== 'item' || op !== 'upsert' || payload.content === undefined) continue
    told.set(entityId, { title: payload.title ?? '', body: payload.content })
  }
  const ops: QueueEntry[] = []
  await forEachRow(older, notes, async (row, server) => {
    const shown = textsOfRow(row)
    if (isSame(shown, textsOfRow(server)) || isGarbled(shown)) return
    if (!(await isChangedHere(older, row, server))) return
    const typed = (await readTexts(older, row))?.typed
    const sent = typed ?? told.get(row.id) ?? (server.isShown ? textsOfRow(server) : null)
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
  /** Null or 0 until the row here follows what was downloaded. */
  isShown: 0 | 1 | null
}

/** Other words in a row that nobody changed are damaged ones, and mustn't reach the server. */
async function isChangedHere(older: StoredLibrary, row: SqlRow, server: ServersRow) {
  const sql = Sql`SELECT updated_at AS time FROM note_text_docs WHERE item_id = ?`
  const confirmed = await older.get<{ time: string }>(sql, [String(row.id)])
  const since = confirmed?.time ?? server.updated_at ?? ''
  return row.updated_at !== server.updated_at && String(row.updated_at) > since
}

/** Visits the rows that aren't deleted, each with what the server has of it. */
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
      // Where the server's rows can't be read, nobody knows what is new.
      if (server && row.deleted_at === null) await visit(row, server)
    }
  })
}

/** The words with which a note was made or last confirmed, and those with all typing since. */
async function readTexts(
  older: StoredLibrary,
  { id }: SqlRow,
): Promise<{ made: NoteTexts; typed: NoteTexts } | null> {
  const { confirmed, updates } = await readStoredDocument(older, idFrom(String(id)))
  if (confirmed.length === 0) return null
  try {
    const typed = [...confirmed, ...updates.map(({ bytes }) => bytes)]
    return { made: textsOf(documentOf(confirmed)), typed: textsOf(documentOf(typed)) }
  } catch {
    return null
  }
}

function textsOfRow({ title, content }: SqlRow | ServersRow): NoteTexts {
  return { title: String(title ?? ''), body: String(content ?? '') }
}

const isSame = (a: NoteTexts, b: NoteTexts) => a.title === b.title && a.body === b.body

/** As zeros and bytes that are no text look among words. */
const isGarbled = ({ title, body }: NoteTexts) =>
  ['\0', '\uFFFD'].some((sign) => title.includes(sign) || body.includes(sign))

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

/** None for a row that is damaged too. */
function operation({ madeAt, ...change }: Change): QueueEntry[] {
  try {
    // The same one again, if the app ends before the file is gone.
    const opId = derivedId(sha256Hex(JSON.stringify([change, madeAt])))
    const op = { ...change, op: 'upsert', opId, clientUpdatedAt: madeAt }
    return [queueEntryOf(parseWireOp(op))]
  } catch {
    return []
  }
}
