import { quoteText, Sql } from '@fendles/core/schema/sql'
import type * as Y from 'yjs'
import type { LibraryReader } from '../../database/port'
import { isDeletedHereSql } from '../../schema/deletedHere'
import { OPS_TABLE } from '../../schema/syncStatements'
import { isUnsentNoteSql } from '../../schema/unsentNote'
import { HAS_WAITING_FENDLE_MOVES_SQL } from '../../schema/waitingFendleMoves'
import { type NoteTexts, textsOf } from './storedDocument'

/** How a note stands between this device and the server, apart from its document. */
export type NoteStanding = {
  isDeleted: boolean
  /** On this device, so that nothing of it has to be sent. */
  isDeletedHere: boolean
  /** Neither this nor `isShared` for a note whose access ended just as it was opened. */
  isOwn: boolean
  /** It belongs to somebody else. */
  isShared: boolean
  /** When its row changed, here or by what the server sent. */
  changedAt: string | null
  /**
   * The server has yet to hear of the note, of its new words, where it is or that it's back, or refused
   * it. What is typed in it goes along with that, or afterwards.
   */
  isQueued: boolean
  /** Words on their way as operations, which the document lacks until they come back with it. */
  queuedTexts: Partial<NoteTexts> | null
}

type Queued = { entity: string; payload: string }

/** True while a note, or any fendle, has yet to be put elsewhere. Others may see more or less by that. */
const isToBePlacedSql = (noteId: Sql) => Sql`(${HAS_WAITING_FENDLE_MOVES_SQL}
  OR EXISTS (SELECT 1 FROM ps_crud WHERE data ->> '$.type' = ${quoteText(OPS_TABLE)}
    AND data ->> '$.data.entity_id' = ${noteId}
    AND data ->> '$.data.entity' IN ('item_category', 'correction')))`

export async function readNoteStanding(db: LibraryReader, noteId: string): Promise<NoteStanding> {
  const row = await db.get<{
    isDeleted: number
    isDeletedHere: number
    isOwn: number
    isShared: number
    changedAt: string | null
    isRefused: number
    isToBePlaced: number
  }>(
    Sql`SELECT EXISTS (SELECT 1 FROM items WHERE id = ?1 AND deleted_at IS NOT NULL) AS isDeleted,
      ${isDeletedHereSql(Sql`?1`)} AS isDeletedHere,
      EXISTS (SELECT 1 FROM items WHERE id = ?1) AS isOwn,
      EXISTS (SELECT 1 FROM shared_note_copies WHERE id = ?1) AS isShared,
      (SELECT updated_at FROM items WHERE id = ?1 UNION ALL
        SELECT updated_at FROM shared_note_copies WHERE id = ?1) AS changedAt,
      ${isUnsentNoteSql(Sql`?1`)} AS isRefused,
      EXISTS (SELECT 1 FROM items WHERE id = ?1) AND ${isToBePlacedSql(Sql`?1`)} AS isToBePlaced`,
    [noteId],
  )
  const queued = await db.getAll<Queued>(
    Sql`SELECT entity, payload FROM bulk_ops
      WHERE entity_id = ?1 AND entity IN ('item', 'share_capture')
    UNION ALL SELECT entity, payload FROM (
      SELECT data ->> '$.data.entity' AS entity, data ->> '$.data.payload' AS payload
      FROM ps_crud WHERE data ->> '$.type' = ${quoteText(OPS_TABLE)} AND data ->> '$.data.entity_id' = ?1
      ORDER BY id)
    WHERE entity IN ('item', 'share_capture')`,
    [noteId],
  )
  const changes = queued
    .map(({ entity, payload }) => ({ entity, ...JSON.parse(payload) }))
    .filter(({ entity, ...change }) => entity === 'share_capture' || changesTexts(change))
  const queuedTexts = changes
    .filter(({ entity, source }) => entity === 'item' && source === undefined)
    .map(({ title, content }) => ({
      ...(title !== undefined && { title: title ?? '' }),
      ...(content !== undefined && { body: content }),
    }))
  return {
    isDeleted: row?.isDeleted === 1,
    isDeletedHere: row?.isDeletedHere === 1,
    isOwn: row?.isOwn === 1,
    isShared: row?.isShared === 1,
    changedAt: row?.changedAt ?? null,
    isQueued:
      row?.isRefused === 1 ||
      row?.isToBePlaced === 1 ||
      changes.length > 0 ||
      queued.some(isRestore),
    queuedTexts: queuedTexts.length > 0 ? Object.assign({}, ...queuedTexts) : null,
  }
}

export async function isDeletedHere(db: LibraryReader, noteId: string): Promise<boolean> {
  return (await db.get(Sql`SELECT 1 WHERE ${isDeletedHereSql(Sql`?1`)}`, [noteId])) !== null
}

type Change = { title?: unknown; content?: unknown; contentBase?: unknown }

/** Words that reach the server before it would bring the note back as well, and say so in it. */
function isRestore({ entity, payload }: Queued): boolean {
  return entity === 'item' && payload === '{}'
}

/** A request to file a note again carries its words, but no new ones. */
function changesTexts({ title, content, contentBase }: Change): boolean {
  return title !== undefined || (content !== undefined && content !== contentBase)
}

/** Whether the document has the words that are on their way. */
export function holdsQueued(document: Y.Doc, { queuedTexts }: NoteStanding): boolean {
  if (!queuedTexts) return true
  const texts = textsOf(document)
  const { title = texts.title, body = texts.body } = queuedTexts
  return title === texts.title && body === texts.body
}
