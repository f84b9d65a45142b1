import { Sql } from '@fendles/core/schema/sql'
import type * as Y from 'yjs'
import type { LibraryReader } from '../../database/port'
import { isDeletedHereSql } from '../../schema/deletedHere'
import { isRefusedNoteSql } from '../../schema/refusedNote'
import { MAIN_OPS_SQL, QUEUED_OPS_SQL } from '../../schema/uploadQueue'
import { HAS_WAITING_FENDLE_MOVES_SQL } from '../../schema/waitingFendleMoves'
import { type NoteTexts, textsOf } from './storedDocument'

export type NoteSyncState = {
  isDeleted: boolean
  /** Deleted on this device, so none of its text has to be sent. */
  isDeletedHere: boolean
  /**
   * The note belongs to this person. Both this and `isShared` are false if the note isn't downloaded yet, or if access
   * to it has just ended.
   */
  isOwn: boolean
  /** The note belongs to someone else. */
  isShared: boolean
  /** The `updated_at` of the note's row. Null if this device has no such row. */
  changedAt: string | null
  /**
   * Typed text can't be sent yet, because queued operations must be sent first: they create or
   * restore the note, change its text, or can change who sees it. Also true if the server refused
   * to create the note.
   */
  isQueued: boolean
  /** Text that is being sent as operations. The document doesn't contain it until the server returns it. */
  queuedTexts: Partial<NoteTexts> | null
}

type Queued = { entity: string; payload: string }

/**
 * True while a change to the note's fendles or to the tree of fendles is unsent. Such a change can
 * affect who sees the note. It is always in the main upload queue, never in the one for bulk writes.
 */
const hasUnsentMoveSql = (noteId: Sql) => Sql`(${HAS_WAITING_FENDLE_MOVES_SQL}
  OR EXISTS (SELECT 1 FROM ${MAIN_OPS_SQL}
    WHERE entity_id = ${noteId} AND entity IN ('item_category', 'correction')))`

export async function readNoteSyncState(db: LibraryReader, noteId: string): Promise<NoteSyncState> {
  const row = await db.get<{
    isDeleted: number
    isDeletedHere: number
    isOwn: number
    isShared: number
    changedAt: string | null
    isRefused: number
    hasUnsentMove: number
  }>(
    Sql`SELECT EXISTS (SELECT 1 FROM items WHERE id = ?1 AND deleted_at IS NOT NULL) AS isDeleted,
      ${isDeletedHereSql(Sql`?1`)} AS isDeletedHere,
      EXISTS (SELECT 1 FROM items WHERE id = ?1) AS isOwn,
      EXISTS (SELECT 1 FROM shared_note_copies WHERE id = ?1) AS isShared,
      (SELECT updated_at FROM items WHERE id = ?1 UNION ALL
        SELECT updated_at FROM shared_note_copies WHERE id = ?1) AS changedAt,
      ${isRefusedNoteSql(Sql`?1`)} AS isRefused,
      EXISTS (SELECT 1 FROM items WHERE id = ?1) AND ${hasUnsentMoveSql(Sql`?1`)} AS hasUnsentMove`,
    [noteId],
  )
  const queued = await db.getAll<Queued>(
    Sql`SELECT entity, payload FROM ${QUEUED_OPS_SQL}
    WHERE entity_id = ? AND entity IN ('item', 'share_capture') ORDER BY entry`,
    [noteId],
  )
  const changes = queued
    .map(({ entity, payload }) => ({ entity, ...JSON.parse(payload) }))
    .filter(({ entity, ...change }) => entity === 'share_capture' || changesTexts(change))
  // An operation with a source creates the note. Its text is already in the note's document.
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
      row?.hasUnsentMove === 1 ||
      changes.length > 0 ||
      queued.some(isRestore),
    queuedTexts: queuedTexts.length > 0 ? Object.assign({}, ...queuedTexts) : null,
  }
}

export async function isDeletedHere(db: LibraryReader, noteId: string): Promise<boolean> {
  return (await db.get(Sql`SELECT 1 WHERE ${isDeletedHereSql(Sql`?1`)}`, [noteId])) !== null
}

type Change = { title?: unknown; content?: unknown; contentBase?: unknown }

/**
 * An empty update restores a deleted note. Typed text must wait for this update: if the server gets
 * text for a deleted note, it adds a notice to the note.
 */
function isRestore({ entity, payload }: Queued): boolean {
  return entity === 'item' && payload === '{}'
}

/** False for `requestNoteFiling`, which sends the note's text without changing it. */
function changesTexts({ title, content, contentBase }: Change): boolean {
  return title !== undefined || (content !== undefined && content !== contentBase)
}

export function containsQueuedText(document: Y.Doc, { queuedTexts }: NoteSyncState): boolean {
  if (!queuedTexts) return true
  const texts = textsOf(document)
  const { title = texts.title, body = texts.body } = queuedTexts
  return title === texts.title && body === texts.body
}
