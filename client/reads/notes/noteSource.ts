import type { NoteId } from '@fendles/core/ids/recordId'
import { enrichmentOf } from '@fendles/core/links/enrichment'
import { note_sources } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { type NoteSource, noteSourceSchema } from '@fendles/core/wire/noteSource'
import { decodeRow } from '../decodeRow'
import { makeRead, type Read } from '../makeRead'
import { sourceOfLink } from './sourceOfLink'

type LinkColumns = { savedUrl: string | null; page: string | null; savedAt: string }
/** `id` is null if the server hasn't stored a source for the note. */
type NoteSourceRow = LinkColumns & (StoredRow<typeof note_sources> | { id: null })

export function noteSourceRead(noteId: NoteId): Read<NoteSourceRow> {
  return makeRead(
    Sql`SELECT source.*, note.source_url AS savedUrl, note.enrichment AS page,
      note.created_at AS savedAt
    FROM items note
    LEFT JOIN note_sources source ON source.item_id = note.id AND source.deleted_at IS NULL
    WHERE note.id = ? AND note.deleted_at IS NULL LIMIT 1`,
    [noteId],
  )
}

/** Null for a note without an outside source, such as one recorded in the app. */
export function noteSourceOf([row]: readonly NoteSourceRow[]): NoteSource | null {
  if (!row) return null
  if (row.id === null) {
    const { savedUrl, page, savedAt } = row
    return savedUrl === null
      ? null
      : sourceOfLink({ url: savedUrl, page: enrichmentOf(page), savedAt })
  }
  const source = noteSourceSchema.safeParse(decodeRow(note_sources, row)).data ?? null
  const isOwnRecording = source?.kind === 'audio' && source.url.trim() === ''
  return isOwnRecording ? null : source
}
