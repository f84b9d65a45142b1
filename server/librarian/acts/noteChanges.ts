import { sha256Hex } from '@fendles/core/ids/digests'
import { type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { changeAsPerson } from '../../operations/changeAsPerson'
import { liveFendle } from '../../operations/fendleTwins'
import { deleteNote } from '../../operations/noteDeletion'
import type { ChangeContext } from '../../operations/outcome'
import { librarian_acts } from '../../storage/serverTables'
import { setFilings } from './filings'
import { type ActContext, keep, type StoredChange } from './keptChanges'
import type { StayReason } from './stayWording'

type NewNote = { itemId: NoteId; content: string; categoryIds: FendleId[] }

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
  const after = { hash: sha256Hex(content) }
  keep(context, { kind: 'noteMade', subject: itemId, before: null, after })
  // The words are the note's from now on, and go when it goes.
  rows.update(librarian_acts, actId, { payload: { itemId, categoryIds } })
  return null
}

export function archiveNote(context: ActContext, noteId: NoteId): StayReason | null {
  const note = context.rows.find(notes, noteId)
  if (note?.deleted_at !== null) return 'deleted'
  if (note.status === 'archived') return null
  setStatus(context, noteId, 'archived')
  const before = { status: note.status }
  keep(context, { kind: 'noteArchived', subject: noteId, before, after: null })
  return null
}

export function takeBackNote(context: ChangeContext, change: StoredChange): StayReason | null {
  const id = idFrom<NoteId>(change.subject_id)
  const note = context.rows.find(notes, id)
  if (change.kind === 'noteMade') {
    if (note?.deleted_at !== null) return null
    const isAsMade = sha256Hex(note.content) === JSON.parse(change.after ?? '').hash
    if (!isAsMade || note.title_source === 'user') return 'noteChanged'
    deleteNote(context, id)
    return null
  }
  if (note?.deleted_at !== null) return 'deleted'
  if (note.status !== 'archived') return 'noteChanged'
  setStatus(context, id, JSON.parse(change.before ?? '').status)
  return null
}

function setStatus(
  context: ChangeContext,
  entityId: NoteId,
  status: 'open' | 'done' | 'archived',
): void {
  changeAsPerson(context, { entity: 'item', entityId, op: 'upsert', payload: { status } })
}
