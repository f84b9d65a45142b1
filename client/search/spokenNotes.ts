import type { NoteId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { Sql } from '@fendles/core/schema/sql'
import { evidenceIn, matchesIn } from '@fendles/core/search/evidence'
import { foldLetters } from '@fendles/core/search/foldLetters'
import { ARCHIVED_NOTES_SQL } from '@fendles/core/search/noteFilter'
import type { SearchFilter } from '@fendles/core/search/searchQuestion'
import type { SearchTerms } from '@fendles/core/search/searchTerms'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import type { LibraryReader } from '../database/port'
import { JSON_LIST_SQL } from '../reads/makeRead'
import { containsTermsSql } from './containsTerms'
import { isSearchedNoteSql, jsonListSql, type SqlPiece } from './noteFilters'
import { noteHitsOfRows } from './noteHits'
import type { NoteHit } from './searchAnswer'

type SpokenNote = { note: number; recordingId: string; isArchived: number }

type SpokenQuery = { query: SearchTerms; writtenMatches: SqlPiece }

/** Finds notes that contain the search terms only in a recording, each with its newest matching recording. */
export function spokenNotes(
  db: LibraryReader,
  filter: SearchFilter,
  { query, writtenMatches }: SpokenQuery,
): Promise<SpokenNote[]> {
  const isSearched = isSearchedNoteSql(Sql`i.rowid`, filter)
  const transcript = {
    index: Sql`recordings_fts`,
    table: Sql`r`,
    text: Sql`r.transcript_text`,
  } as const
  const containsTerms = containsTermsSql(query, transcript)
  return db.getAll(
    Sql`SELECT i.rowid AS note, r.id AS recordingId, i.rowid IN (${ARCHIVED_NOTES_SQL}) AS isArchived,
      max(r.recorded_at)
    FROM recordings r JOIN items i ON i.id = r.item_id AND i.deleted_at IS NULL
    WHERE r.deleted_at IS NULL AND ${containsTerms.sql} AND ${isSearched.sql}
      AND i.rowid NOT IN (SELECT note FROM (${writtenMatches.sql}))
    GROUP BY i.rowid ORDER BY max(r.recorded_at) DESC, r.id`,
    [...containsTerms.params, ...isSearched.params, ...writtenMatches.params],
  )
}

/** Hits for notes that don't contain the terms in their own text. `recordingId` is null if a name contains them. */
export async function unwrittenHits(
  db: LibraryReader,
  found: readonly { note: number; recordingId: string | null }[],
  terms: readonly string[],
): Promise<NoteHit[]> {
  if (found.length === 0) return []
  const [notes, recordings] = await Promise.all([
    noteHitsOfRows(db, jsonListSql(found.map(({ note }) => note)), terms),
    db.getAll<{ id: string; noteId: NoteId; text: string; words: string | null }>(
      Sql`SELECT id, item_id AS noteId, transcript_text AS text, transcript_words AS words
      FROM recordings WHERE id IN ${JSON_LIST_SQL}`,
      [JSON.stringify(found.map(({ recordingId }) => recordingId))],
    ),
  ])
  const byNote = new Map(recordings.map((recording) => [recording.noteId, recording]))
  return notes.map((note) => {
    const recording = byNote.get(note.id)
    if (!recording) return note
    const text = collapseWhitespace(recording.text)
    const evidence = evidenceIn(text, (line) => matchesIn(line, terms)) ?? {
      snippet: text,
      highlights: [],
    }
    const startMs = firstSaidAt(recording.words, terms)
    const source = { matchedIn: 'recording' as const, recording: { id: recording.id, startMs } }
    return { ...note, ...evidence, ...source }
  })
}

const spokenWords = z.array(
  z.looseObject({ text: z.string(), start: z.number(), type: z.string().optional() }),
)

/** When the first matching word is spoken, in milliseconds; null if unknown. */
function firstSaidAt(stored: string | null, terms: readonly string[]): number | null {
  const words = spokenWords.safeParse(parsedJson(stored)).data ?? []
  const first = words.find(({ text, type = 'word' }) => {
    const folded = foldLetters(text)
    return type === 'word' && terms.some((term) => folded.startsWith(term))
  })
  return first ? Math.round(first.start * 1000) : null
}
