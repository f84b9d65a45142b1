import type { NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { type DecodedRow, decodeRow } from '../decodeRow'
import { makeRead, type Read } from '../makeRead'
import { NOTE_PREVIEW_COLUMNS_SQL, namingValues } from './noteColumns'

/** A note with only the beginning of its text. */
type NotePreviewRow = Omit<StoredRow<typeof notes>, 'import_id'>

type SubNoteRow = NotePreviewRow & { recordedMs: number | null }

export type SubNote = DecodedRow<typeof notes, NotePreviewRow> & { recordedMs: number | null }

export function subNoteOf({ recordedMs, ...row }: SubNoteRow): SubNote {
  return { ...decodeRow(notes, row), recordedMs }
}

export function subNotesRead(noteId: NoteId): Read<SubNoteRow> {
  return makeRead(
    Sql`SELECT ${NOTE_PREVIEW_COLUMNS_SQL}, ${namingValues(Sql`i`).recordedMs} AS recordedMs FROM items i
    WHERE i.parent_item_id = ? AND i.deleted_at IS NULL ORDER BY i.created_at, i.id`,
    [noteId],
  )
}
