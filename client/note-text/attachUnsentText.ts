import { FENDLES_INSIDE_SQL } from '@fendles/core/fendles/notesOnFendles'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { base64OfBytes } from '@fendles/core/values/base64'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { UnsentText } from '@fendles/core/wire/payloads/operation'
import { putsNoteOnFendles } from '@fendles/core/wire/putsNoteOnFendles'
import * as Y from 'yjs'
import type { LibraryReader } from '../database/port'
import { MAIN_OPS_SQL } from '../schema/uploadQueue'
import {
  currentDocument,
  documentOf,
  hasGaps,
  knownMembershipOf,
  readStoredDocument,
  type StoredDocument,
} from '../writes/note-document/storedDocument'
import { isFendleMove } from '../writes/notes/updateQueuedMoves'
import { makesNote, type NoteChange } from '../writes/operations'
import type { SettleStep } from '../writes/settleStep'
import { titleChange } from './titleChange'

/**
 * Adds a note's unsent text to the operations that create, move or delete the note, so that both arrive together.
 * Otherwise, people on the new fendle could see text that was deleted before the move, and people on the old fendle
 * could see text that was added after it. The text of a deleted note isn't sent in any other way, and would be missing
 * if another device restored the note. The text also stays stored until the server confirms it. Sending it twice
 * changes nothing.
 */
export const attachUnsentText: SettleStep = {
  async bringUpToDate(tx, ops) {
    // One query for all operations, because there may be thousands.
    const unsent = await readUnsentNotes(tx)
    if (unsent.size === 0) return ops
    const current: OutboxOp[] = []
    for (const op of ops) {
      if (makesNote(op)) {
        current.push(unsent.has(op.entityId) ? await withWholeText(tx, op) : op)
        continue
      }
      const words = await readUnsentWords(tx, await notesMovedBy(tx, op, unsent))
      const lastWords = await readUnsentWords(tx, notesDeletedBy(op, unsent))
      current.push({
        ...op,
        ...(words.length > 0 && { words }),
        ...(lastWords.length > 0 && { lastWords }),
      })
    }
    return current
  },
}

type UnsentNote = {
  id: NoteId
  /** 0 if the note is deleted. Moving it then sends no text, because that would restore it. */
  isLive: number
  /** An operation that puts the note on fendles is queued. The text is sent with that operation. */
  isToBeFiled: number
  /** The ids of the note and of all notes that it is in, if it is a sub-note. */
  path: string
}

/** The person's own notes with unsent text. */
async function readUnsentNotes(tx: LibraryReader): Promise<Map<NoteId, UnsentNote>> {
  const notes = await tx.getAll<UnsentNote>(
    Sql`WITH filed (id) AS MATERIALIZED (SELECT entity_id FROM ${MAIN_OPS_SQL}
      WHERE entity IN ('item_category', 'correction'))
    SELECT id, deleted_at IS NULL AS isLive, id IN (SELECT id FROM filed) AS isToBeFiled,
      (WITH RECURSIVE whole (id) AS (VALUES (items.id)
        UNION SELECT part.parent_item_id FROM whole JOIN items part ON part.id = whole.id)
      SELECT group_concat(id) FROM whole) AS path
    FROM items WHERE id IN (SELECT item_id FROM note_text_updates)`,
  )
  return new Map(notes.map((note) => [note.id, note]))
}

function notesDeletedBy(op: OutboxOp, unsent: ReadonlyMap<NoteId, UnsentNote>): NoteId[] {
  if (op.entity !== 'item' || op.op !== 'delete') return []
  return [...unsent.values()]
    .filter(({ isLive, path }) => !isLive && path.includes(op.entityId))
    .map(({ id }) => id)
}

async function notesMovedBy(
  tx: LibraryReader,
  op: OutboxOp,
  unsent: ReadonlyMap<NoteId, UnsentNote>,
): Promise<NoteId[]> {
  if (putsNoteOnFendles(op)) return unsent.get(op.entityId)?.isLive ? [op.entityId] : []
  const isFree = (id: NoteId) => unsent.get(id)?.isLive === 1 && !unsent.get(id)?.isToBeFiled
  // The server chooses a fendle by the note's text, so it needs the latest text.
  const letsServerFileNote = op.entity === 'share_capture' || asksForFiling(op)
  if (letsServerFileNote) return [op.entityId].filter(isFree)
  if (!isFendleMove(op)) return []
  const inside = await tx.getAll<{ id: NoteId }>(
    Sql`WITH RECURSIVE ${FENDLES_INSIDE_SQL} SELECT DISTINCT item_id AS id FROM item_categories
    WHERE deleted_at IS NULL AND category_id IN (SELECT id FROM inside)`,
    [op.entityId],
  )
  return inside.map(({ id }) => id).filter(isFree)
}

function asksForFiling(op: OutboxOp): op is NoteChange {
  return op.entity === 'item' && op.op === 'upsert' && op.payload.classifyAfterSave === true
}

/**
 * Sends a new note with its current text instead of the text it was created with, which may contain
 * words that were deleted since, or be too long for the server.
 */
async function withWholeText(tx: LibraryReader, op: NoteChange): Promise<OutboxOp> {
  const document = readDocuments(await readStoredDocument(tx, op.entityId))?.document
  if (!document || hasGaps(document)) return op
  const words = {
    noteId: op.entityId,
    update: base64OfBytes(Y.encodeStateAsUpdate(document)),
    stateVector: base64OfBytes(Y.encodeStateVector(new Y.Doc())),
    keepsLines: true,
  }
  const payload = { ...op.payload, title: undefined, content: '', initialDocument: true } as const
  return { ...op, payload, words: [words] }
}

async function readUnsentWords(
  tx: LibraryReader,
  noteIds: readonly NoteId[],
): Promise<UnsentText[]> {
  const words: UnsentText[] = []
  for (const noteId of noteIds) {
    const stored = await readStoredDocument(tx, noteId)
    const documents = readDocuments(stored)
    if (!documents) continue
    const { updates } = stored
    const { confirmed, document } = documents
    const stateVector = Y.encodeStateVector(confirmed)
    words.push({
      noteId,
      // Unlike the single updates, this doesn't contain text that was typed and deleted again.
      update: base64OfBytes(Y.encodeStateAsUpdate(document, stateVector)),
      title: titleChange({ confirmed, document, updates }),
      knownMembership: knownMembershipOf(updates),
      stateVector: base64OfBytes(stateVector),
      keepsLines: true,
    })
  }
  return words
}

/**
 * Returns the document on the server and the one on this device. Null if they are damaged. The operation is then sent
 * without text, because it would otherwise block all later ones.
 */
function readDocuments(stored: StoredDocument) {
  try {
    return { confirmed: documentOf(stored.confirmed), document: currentDocument(stored) }
  } catch {
    return null
  }
}
