import type { NoteId } from '@fendles/core/ids/recordId'
import { note_doc_downloads } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { type AccountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import { note_documents } from '../storage/serverTables'
import { refreshNote } from './changeNoteText'

/** Returns the notes whose latest text is still missing from their row or from the copy that devices download. */
export function notesBehind(rows: AccountRows, noteIds: readonly NoteId[]): NoteId[] {
  const isBehind = Sql`"id" ${IS_ONE_OF_SQL}
    AND ("row_behind_since" IS NOT NULL OR "download_behind_since" IS NOT NULL)`
  return rows.idsWhere(note_documents, isBehind, JSON.stringify(noteIds))
}

export function writeLatestText(rows: AccountRows, noteId: NoteId, now: string): void {
  refreshNote(rows, noteId, now)
  writeDownload(rows, noteId)
}

/** Updates the copy of the document that devices download to edit the note offline. */
export function writeDownload(rows: AccountRows, id: NoteId): void {
  const document = rows.find(note_documents, id)
  if (!document) return
  const state = Buffer.from(document.state).toString('base64')
  rows.save(note_doc_downloads, { id, note_id: id, state })
  rows.update(note_documents, id, { download_behind_since: null })
}
