import { existsSync } from 'node:fs'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import type { TitledNote } from '@fendles/core/note-titles/displayTitle'
import { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { dayFromOldFields } from '@fendles/core/tasks/taskDay'
import { groupBy } from '@fendles/core/values/groupBy'
import { filePath } from '../files/filePaths'
import type { StoredFile } from '../files/storedFiles'
import { MAX_READABLE_LENGTH } from '../notes/actions/fileNames'
import { originalName } from '../notes/actions/originalName'
import { readLatestTexts } from '../notes/changeNoteText'
import { IS_ONE_OF_SQL } from '../storage/accountRows'
import { prepared } from '../storage/prepared'
import { type ExportedLibrary, readInPages } from './exportedLibrary'

export type LibraryNote = {
  note: NoteRow
  naming: TitledNote
  /** The date, with a time if there is one. */
  dueOn: string | null
  /** In the order in which the note was put on them. */
  fendles: FendleId[]
  files: LibraryFile[]
}

type LibraryFile = {
  id: string
  name: string
  mime: string
  isPicture: boolean
  createdAt: string
  /** The path on this server. Null if the server doesn't have the file. */
  source: string | null
}

const COLUMNS = [
  ...(['id', 'title', 'content', 'source_url', 'enrichment', 'status', 'pinned_at'] as const),
  ...(['created_at', 'client_updated_at', 'place_label', 'lat', 'lng'] as const),
  ...(['due_at', 'due_all_day', 'due_basis', 'scheduled_for'] as const),
] as const

type NoteRow = Pick<StoredRow<typeof notes>, (typeof COLUMNS)[number]>
type Filing = { noteId: NoteId; fendleId: FendleId }
type Recording = { id: string; noteId: NoteId; recordedAt: string; durationMs: number | null }

const OF_NOTES_SQL = Sql`account = ? AND item_id ${IS_ONE_OF_SQL} AND deleted_at IS NULL`
// Leaves out other people's fendles that the person has lost access to. The person's notes may still be filed there.
const IS_IN_LIBRARY_SQL = Sql`(
  EXISTS (SELECT 1 FROM categories WHERE account = ?1 AND id = filing.category_id) OR
  EXISTS (SELECT 1 FROM shared_fendle_copies WHERE account = ?1 AND fendle_id = filing.category_id))`
const FILINGS_SQL = Sql`SELECT item_id AS noteId, category_id AS fendleId
  FROM item_categories AS filing
  WHERE ${OF_NOTES_SQL} AND ${IS_IN_LIBRARY_SQL} ORDER BY created_at, id`
const RECORDINGS_SQL = Sql`SELECT id, item_id AS noteId, recorded_at AS recordedAt, duration_ms AS durationMs
  FROM recordings WHERE ${OF_NOTES_SQL}`

export async function* libraryNotes(library: ExportedLibrary): AsyncGenerator<LibraryNote[]> {
  for await (const page of readInPages(library, notes, COLUMNS)) {
    yield withFendlesAndFiles(library, page)
  }
}

export function findExportedNotes(library: ExportedLibrary, ids: readonly NoteId[]): LibraryNote[] {
  const found = library.rows.findAll(notes, ids)
  return withFendlesAndFiles(
    library,
    found.filter(({ deleted_at }) => deleted_at === null),
  )
}

function withFendlesAndFiles(library: ExportedLibrary, page: readonly NoteRow[]): LibraryNote[] {
  const { rows, files } = library
  const ids = page.map(({ id }) => id)
  const ofNotes = (sql: Sql) => prepared(rows.db, sql).all(rows.account, JSON.stringify(ids))
  const texts = readLatestTexts(rows, ids)
  const filings = groupBy(ofNotes(FILINGS_SQL) as Filing[], ({ noteId }) => noteId)
  const recordings = groupBy(ofNotes(RECORDINGS_SQL) as Recording[], ({ noteId }) => noteId)
  const stored = groupBy(files.filesAndRecordingsOf(rows.account, ids), ({ noteId }) => noteId)
  return page.map((row) => {
    const note = texts.has(row.id) ? { ...row, ...texts.get(row.id) } : row
    const { id, title, content, source_url: sourceUrl, enrichment } = note
    const ofNote = recordings.get(id) ?? []
    const recordedMs = ofNote.reduce((sum, { durationMs }) => sum + (durationMs ?? 0), 0) || null
    return {
      note,
      naming: { title, content, sourceUrl, enrichment, recordedMs },
      dueOn: dueDayOf(note, library.zone),
      fendles: (filings.get(id) ?? []).map(({ fendleId }) => fendleId),
      files: filesOf(library, { stored: stored.get(id) ?? [], recordings: ofNote }),
    }
  })
}

function dueDayOf(note: NoteRow, zone: string): string | null {
  const { due_at: dueAt, due_basis: dueBasis, scheduled_for: scheduledFor } = note
  const old = { dueAt, dueBasis, scheduledFor, dueAllDay: note.due_all_day === 1 }
  const { dueOn, dueTime } = dayFromOldFields(old, zone)
  return dueOn && [dueOn, dueTime].filter(Boolean).join(' ')
}

function filesOf(
  { rows, settings }: ExportedLibrary,
  { stored, recordings }: { stored: readonly StoredFile[]; recordings: readonly Recording[] },
): LibraryFile[] {
  const storedIds = new Set(stored.map(({ id }) => id))
  // Recordings whose audio the phone hasn't begun to upload.
  const notSent = recordings
    .filter(({ id }) => !storedIds.has(id))
    .map(
      ({ id, noteId, recordedAt }): StoredFile => ({
        id,
        noteId,
        belongsTo: 'recording',
        announced: null,
        mime: 'audio/wav',
        createdAt: recordedAt,
        received: null,
      }),
    )
  return [...stored, ...notSent].map((file) => {
    const path = filePath(settings.dataFolder, rows.account, file)
    return {
      id: file.id,
      name: originalName(rows, file, MAX_READABLE_LENGTH),
      mime: file.mime,
      isPicture: file.announced?.kind === 'image',
      createdAt: file.createdAt,
      source: file.received && existsSync(path) ? path : null,
    }
  })
}
