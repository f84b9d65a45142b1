import { sha256Hex } from '@fendles/core/ids/digests'
import { type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { recordings } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { stored_files } from '../../files/storedFiles'
import { refreshNote } from '../../notes/changeNoteText'
import { changeAsPerson } from '../../operations/changeAsPerson'
import { liveFendle } from '../../operations/fendleTwins'
import { deleteNote } from '../../operations/noteDeletion'
import type { ChangeContext } from '../../operations/outcome'
import type { AccountRows } from '../../storage/accountRows'
import { librarian_acts } from '../../storage/serverTables'
import { filingsOf, isInbox, setFilings } from './filings'
import { type ActContext, recordActChange, type StoredChange } from './recordActChange'
import type { StayReason } from './stayWording'

type NewNote = { itemId: NoteId; content: string; categoryIds: FendleId[] }

type NoteAsMade = {
  hash: string
  /** The fendles on which the note was put. */
  on?: FendleId[]
}

export function makeNote(context: ActContext, note: NewNote): StayReason | null {
  const { rows, actId } = context
  const { itemId, content, categoryIds } = note
  if (!categoryIds.every((id) => liveFendle(rows, id))) return 'fendleGone'
  const payload = { content, source: 'text' }
  changeAsPerson(context, { entity: 'item', entityId: itemId, op: 'upsert', payload })
  if (categoryIds.length > 0) {
    setFilings(
      context,
      { kind: 'note', id: itemId },
      categoryIds.map((id) => [id, 'user']),
    )
    rows.update(notes, itemId, { classification_status: 'corrected' })
  }
  const after: NoteAsMade = { hash: sha256Hex(content), on: categoryIds }
  recordActChange(context, { kind: 'noteMade', subject: itemId, before: null, after })
  // Removes the note's text from the act, which would still contain it after the note is deleted.
  rows.update(librarian_acts, actId, { payload: { itemId, categoryIds } })
  return null
}

export function archiveNote(context: ActContext, noteId: NoteId): StayReason | null {
  const note = context.rows.find(notes, noteId)
  if (note?.deleted_at !== null) return 'deleted'
  if (note.status === 'archived') return null
  setStatus(context, noteId, 'archived')
  const before = { status: note.status }
  recordActChange(context, { kind: 'noteArchived', subject: noteId, before, after: null })
  return null
}

export function revertNote(context: ChangeContext, change: StoredChange): StayReason | null {
  const id = idFrom<NoteId>(change.subject_id)
  // Includes what was typed a moment ago and isn't in the note's row yet.
  const note = refreshNote(context.rows, id, context.now)
  if (change.kind === 'noteMade') {
    if (note?.deleted_at !== null) return null
    const { hash, on = [] }: NoteAsMade = JSON.parse(change.after ?? '')
    const isAsMade = sha256Hex(note.content) === hash && note.title_source !== 'user'
    if (!isAsMade || hasNewContents(context.rows, { id, on })) return 'noteChanged'
    deleteNote(context, id)
    return null
  }
  if (note?.deleted_at !== null) return 'deleted'
  if (note.status !== 'archived') return 'noteChanged'
  setStatus(context, id, JSON.parse(change.before ?? '').status)
  return null
}

const LIVE_OF_NOTE_SQL = Sql`"item_id" = ? AND "deleted_at" IS NULL`

function hasNewContents(rows: AccountRows, { id, on }: { id: NoteId; on: FendleId[] }): boolean {
  return (
    rows.where(stored_files, Sql`"item_id" = ?`, id).length > 0 ||
    rows.where(recordings, LIVE_OF_NOTE_SQL, id).length > 0 ||
    rows.idsWhere(notes, Sql`"parent_item_id" = ? AND "deleted_at" IS NULL`, id).length > 0 ||
    filingsOf(rows, { kind: 'note', id }).some(([fendleId, by]) => {
      return by === 'user' && !on.includes(fendleId) && !isInbox(rows, fendleId)
    })
  )
}

function setStatus(
  context: ChangeContext,
  entityId: NoteId,
  status: 'open' | 'done' | 'archived',
): void {
  changeAsPerson(context, { entity: 'item', entityId, op: 'upsert', payload: { status } })
}
