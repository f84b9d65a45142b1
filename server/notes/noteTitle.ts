import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import type { notes } from '@fendles/core/schema/notes'
import { recordings } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import type { AccountRows } from '../storage/accountRows'

export function noteTitle(rows: AccountRows, note: StoredRow<typeof notes>): string {
  const recordedMs = note.content.trim() === '' ? recordedMsOf(rows, note) : null
  return displayTitleOf({ ...note, sourceUrl: note.source_url, recordedMs })
}

/** Null if the note has no recordings or the length of one is unknown. */
function recordedMsOf(rows: AccountRows, { id }: StoredRow<typeof notes>): number | null {
  const spoken = rows.where(recordings, Sql`"item_id" = ? AND "deleted_at" IS NULL`, id)
  return spoken.reduce<number | null>(
    (sum, { duration_ms: ms }) => (sum === null || ms === null ? null : sum + ms),
    spoken.length > 0 ? 0 : null,
  )
}
