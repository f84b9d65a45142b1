import { isoNow } from '@fendles/core/dates/rowTime'
import type { NoteId } from '@fendles/core/ids/recordId'
import { missingUpdate } from '@fendles/core/note-document/missingUpdate'
import type { SyncedTable } from '@fendles/core/schema/defineTable'
import { notes } from '@fendles/core/schema/notes'
import { quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import { base64OfBytes, bytesOfBase64 } from '@fendles/core/values/base64'
import { type LostRow, lengthOfRow, MAX_LOST_ROWS_LENGTH } from '@fendles/core/wire/serverHistory'
import * as Y from 'yjs'
import { readLibraryFact, writeLibraryFact } from '../database/libraryFactTable'
import type { LibraryReader, SqlRow } from '../database/port'
import { JSON_LIST_SQL } from '../reads/makeRead'
import { isRefusedNoteSql } from '../schema/refusedNote'
import {
  MAIN_OPS_SQL,
  MARKED_ROWS_SQL,
  STORED_OP_COLUMNS_SQL,
  type StoredOp,
} from '../schema/uploadQueue'
import { documentOf, hasGaps } from '../writes/note-document/storedDocument'
import { rowsTouchedByOp } from '../writes/rowsTouchedByOp'
import { REFUSED_PLACE } from '../writes/serverCopies'
import type { SettleStep } from '../writes/settleStep'
import { readableOp } from './stored/storedOps'

/**
 * Selects the rows that the server may have lost: all except those that it sent before the loss and that haven't changed
 * here since. Leaves out notes that the server refused to create, because it never had them. The parameter is the last
 * operation that the server still has. The sync engine keeps the server's rows in `ps_oplog`, and in `ps_updated_rows`
 * which of them were changed here.
 */
export function lostRowsSql({ name, sync }: SyncedTable): Sql {
  const type = quoteText(sync.serverTable)
  const received = Sql`SELECT row_id FROM ps_oplog WHERE row_type = ${type} AND data IS NOT NULL`
  return Sql`SELECT id FROM ${quoteIdent(name)}
    WHERE id NOT IN (${received} AND op_id <= ?
        EXCEPT SELECT row_id FROM ps_updated_rows WHERE row_type = ${type})
      AND (id IN (${received}) OR NOT ${isRefusedNoteSql(Sql`id`)})`
}

const ACCEPTED_NAME = 'server-accepted-at'

/** Remembers when the server last accepted a change, for `readLostRows`. */
export const rememberAcceptance: SettleStep = {
  sent: (tx) => writeLibraryFact(tx, ACCEPTED_NAME, isoNow()),
}

const REFUSED_PLACES_SQL = Sql`SELECT row_id AS id FROM ps_updated_rows
  WHERE row_type = ${quoteText(REFUSED_PLACE)}`

type Lost = {
  ids: readonly string[]
  /** When this device last had everything that was on the server. Undefined if it never had. */
  syncedAt?: Date | undefined
}

/**
 * Leaves out changes to rows that are still waiting to be sent, because the server gets them afterwards, and changes that
 * it has refused.
 */
export async function readLostRows(
  tx: LibraryReader,
  { name, sync }: SyncedTable,
  { ids, syncedAt }: Lost,
): Promise<LostRow[]> {
  const list = JSON.stringify(ids)
  const type = sync.serverTable
  const marked = await tx.getAll<{ id: string; createdIn: number | null }>(MARKED_ROWS_SQL, [type])
  const createdIn = new Map(marked.map((row) => [row.id, row.createdIn]))
  const { isNew, textBefore } = await readWaitingChanges(tx, type)
  const refused = await tx.getAll<{ id: string }>(REFUSED_PLACES_SQL)
  const isRefused = new Set(refused.map(({ id }) => id))
  const sent = await tx.getAll<{ id: string; data: string }>(
    Sql`SELECT row_id AS id, data FROM ps_oplog
      WHERE row_type = ? AND row_id IN ${JSON_LIST_SQL} AND data IS NOT NULL`,
    [type, JSON.stringify(ids.filter((id) => createdIn.has(id) || isRefused.has(id)))],
  )
  const before = new Map(sent.map(({ id, data }) => [id, data]))
  const acceptedAt = (await readLibraryFact(tx, ACCEPTED_NAME)) ?? ''
  /**
   * The server sets `updated_at` when it accepts a change. If it hasn't sent the row back since, the device's row still has
   * the time when the change was made, and an older copy from another device could win.
   */
  function withServerTime(row: SqlRow): SqlRow {
    const changedAt = String(row.updated_at)
    const isUnconfirmed = syncedAt && changedAt > isoNow(syncedAt) && changedAt < acceptedAt
    return isUnconfirmed ? { ...row, updated_at: acceptedAt } : row
  }
  const rows = await tx.getAll<SqlRow & { id: string }>(
    Sql`SELECT * FROM ${quoteIdent(name)} WHERE id IN ${JSON_LIST_SQL}`,
    [list],
  )
  const documents: Map<string, NoteDocument> =
    name === notes.name ? await readDocuments(tx, list) : new Map()
  return rows
    .filter(({ id }) => !isNew(id, createdIn.get(id) ?? null))
    .filter(({ id }) => !isRefused.has(id) || before.has(id))
    .map((row) => {
      const { id } = row
      const data = JSON.parse(before.get(id) ?? 'null') ?? withServerTime(row)
      if (name !== notes.name) return { table: type, id, data }
      const { document, isBehind = true } = documents.get(id) ?? {}
      const texts = isBehind
        ? { title: row.title, content: row.content, ...textBefore.get(id) }
        : { title: null, content: '' }
      return { table: type, id, data: { ...data, ...texts }, document }
    })
}

async function readWaitingChanges(tx: LibraryReader, table: string) {
  const ops = await tx.getAll<StoredOp & { txId: number }>(
    Sql`SELECT tx_id AS txId, ${STORED_OP_COLUMNS_SQL} FROM ${MAIN_OPS_SQL} ORDER BY entry`,
  )
  const waiting = new Set<string>()
  const textBefore = new Map<string, { title?: string | null; content?: string }>()
  for (const { txId, ...stored } of ops) {
    for (const op of readableOp(stored)) {
      const touched = rowsTouchedByOp(op).filter((row) => row.table === table)
      for (const { id } of touched) waiting.add(`${txId} ${id}`)
      if (table !== notes.name || op.entity !== 'item' || op.op !== 'upsert') continue
      const { titleBase, contentBase } = op.payload
      textBefore.set(op.entityId, {
        ...(titleBase !== undefined && { title: titleBase }),
        ...(contentBase !== undefined && { content: contentBase }),
        ...textBefore.get(op.entityId),
      })
    }
  }
  return {
    /**
     * Whether the operation that creates a row is still waiting. The server may have accepted it already, but not the
     * others of the same transaction.
     */
    isNew: (id: string, createdIn: number | null) => waiting.has(`${createdIn} ${id}`),
    /** The texts of notes without the changes that are still waiting, but with those that the server had accepted. */
    textBefore,
  }
}

/** Divides rows into requests. A single long note gets a request of its own. */
export function requestsOf(rows: readonly LostRow[]): LostRow[][] {
  const requests: LostRow[][] = []
  let length = Number.POSITIVE_INFINITY
  for (const row of rows) {
    const rowLength = lengthOfRow(row)
    length += rowLength
    if (length > MAX_LOST_ROWS_LENGTH) {
      requests.push([])
      length = rowLength
    }
    requests.at(-1)?.push(row)
  }
  return requests
}

type Documents = {
  id: NoteId
  own: Uint8Array | null
  downloaded: string | null
  /** Whether the note's row may contain newer text than the documents. */
  isRowLater: number
}

const DOCUMENTS_SQL = Sql`SELECT i.id, o.state AS own, d.state AS downloaded,
    i.updated_at > coalesce(o.updated_at, '') AS isRowLater
  FROM items i
  LEFT JOIN note_text_docs o ON o.item_id = i.id
  LEFT JOIN note_doc_downloads d ON d.note_id = i.id AND d.state != ''`

type NoteDocument = {
  /** As base64. */
  document: string
  /**
   * Whether the note's row may contain newer text. Devices receive it before the document, and also write it there if it
   * is sent as a whole. The server then needs both.
   */
  isBehind: boolean
}

async function readDocuments(tx: LibraryReader, ids: string): Promise<Map<string, NoteDocument>> {
  const found = await tx.getAll<Documents>(Sql`${DOCUMENTS_SQL} WHERE i.id IN ${JSON_LIST_SQL}`, [
    ids,
  ])
  const typed = await tx.getAll<{ id: string; bytes: Uint8Array }>(
    Sql`SELECT item_id AS id, update_bytes AS bytes FROM note_text_updates WHERE item_id IN ${JSON_LIST_SQL}`,
    [ids],
  )
  const documents = new Map<string, NoteDocument>()
  for (const { id, own, downloaded, isRowLater } of found) {
    const copies = [own, downloaded ? bytesOfBase64(downloaded) : null].filter(
      (one) => one !== null,
    )
    if (copies.length === 0) continue
    // Another device may have received these updates as plain text, and given that back. With the updates, the server
    // recognizes the text instead of adding it twice.
    const updates = typed.filter((one) => one.id === id).map(({ bytes }) => bytes)
    const all = [...copies, ...updates]
    const isWhole = updates.length === 0 || !hasGaps(documentOf(all))
    documents.set(id, {
      document: base64OfBytes(Y.mergeUpdates(isWhole ? all : copies)),
      isBehind: isRowLater === 1 && updates.length === 0,
    })
  }
  return documents
}

const NOTES_PER_PAGE = 200

/** Notes with text that the server has confirmed, but not sent back in its own copy yet. */
export async function findNewerTexts(db: LibraryReader): Promise<{ id: NoteId }[]> {
  const newer: { id: NoteId }[] = []
  for (let last = ''; ; ) {
    const some = await db.getAll<Documents>(
      Sql`${DOCUMENTS_SQL} WHERE i.id > ? AND o.updated_at IS NOT NULL ORDER BY i.id LIMIT ?`,
      [last, NOTES_PER_PAGE],
    )
    for (const { id, own, downloaded } of some) {
      if (own && !(downloaded && hasAll(bytesOfBase64(downloaded), own))) newer.push({ id })
    }
    last = some.at(-1)?.id ?? ''
    if (some.length < NOTES_PER_PAGE) return newer
  }
}

function hasAll(downloaded: Uint8Array, own: Uint8Array): boolean {
  const copy = { stateVector: Y.encodeStateVectorFromUpdate(downloaded), update: downloaded }
  return missingUpdate(documentOf([own]), copy) === null
}
