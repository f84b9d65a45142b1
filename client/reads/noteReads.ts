import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { joinSql, Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../database/port'
import { type DecodedRow, decodeRow } from './decodeRow'
import { JSON_LIST_SQL, makeRead, type Read, readOnce } from './makeRead'
import { homeNoteColumnsSql, namingValues, notePreviewColumnsSql } from './noteColumns'
import { carriesTaskSql, isLiveNoteSql, isTopLevelSql, isUnderFendleSql } from './noteConditions'

/** A note with the beginning of its text. */
type NotePreviewRow = Omit<StoredRow<typeof notes>, 'import_id'>

type HomeNoteRow = NotePreviewRow & { firstFendleId: string | null }

type Population = {
  /** Only notes on this fendle or below it. */
  fendleId?: FendleId | null
  includeDone?: boolean
}

const NOTE_LIST_LIMIT = 500

/** With `type` "task" only notes that have an open task, with another one only the rest. */
export function allNotesNewestRead({
  type,
  limit = NOTE_LIST_LIMIT,
  ...population
}: Population & { type?: string; limit?: number } = {}): Read<HomeNoteRow> {
  const { condition, params } = populationOf(population)
  const ofType = type
    ? Sql`AND ${type === 'task' ? Sql`` : Sql`NOT `}${carriesTaskSql(Sql`i`)}`
    : Sql``
  return makeRead(
    Sql`SELECT ${homeNoteColumnsSql()} FROM items i WHERE ${condition} ${ofType}
    ORDER BY i.created_at DESC, i.id LIMIT ?`,
    [...params, limit],
  )
}

/** How many of these notes have an open task, and how many have none. */
export function browseCountsRead(
  population: Population = {},
): Read<{ isTask: number; count: number }> {
  const { condition, params } = populationOf(population)
  return makeRead(
    Sql`SELECT CASE WHEN ${carriesTaskSql(Sql`i`)} THEN 1 ELSE 0 END AS isTask, COUNT(*) AS count
    FROM items i WHERE ${condition} GROUP BY isTask`,
    params,
  )
}

function populationOf({ fendleId = null, includeDone = false }: Population) {
  const conditions = [isLiveNoteSql(Sql`i`), isTopLevelSql(Sql`i`)]
  if (!includeDone) conditions.push(Sql`i.status <> 'done'`)
  if (fendleId !== null) conditions.push(isUnderFendleSql(Sql`i`))
  return {
    condition: joinSql(conditions, ' AND '),
    params: fendleId === null ? [] : [fendleId],
  }
}

type SubtaskCounts = { parentNoteId: NoteId; total: number; done: number }

/** For the parts of these notes, or of all. */
export function subtaskCountsRead(parentIds: readonly string[] | null): Read<SubtaskCounts> {
  const ofParents = parentIds === null ? Sql`IS NOT NULL` : Sql`IN ${JSON_LIST_SQL}`
  return makeRead(
    Sql`SELECT i.parent_item_id AS parentNoteId, COUNT(*) AS total,
      SUM(CASE WHEN i.status = 'done' THEN 1 ELSE 0 END) AS done
    FROM items i WHERE i.deleted_at IS NULL AND i.parent_item_id ${ofParents}
    GROUP BY i.parent_item_id`,
    parentIds === null ? [] : [JSON.stringify(parentIds)],
  )
}

type SubNoteRow = NotePreviewRow & { recordedMs: number | null }

export type SubNote = NotePreview & { recordedMs: number | null }

export function subNoteOf({ recordedMs, ...row }: SubNoteRow): SubNote {
  return { ...decodeRow(notes, row), recordedMs }
}

/** The notes that stand under another one, the oldest first. */
export function subNotesRead(noteId: NoteId): Read<SubNoteRow> {
  return makeRead(
    Sql`SELECT ${notePreviewColumnsSql()}, ${namingValues(Sql`i`).recordedMs} AS recordedMs FROM items i
    WHERE i.parent_item_id = ? AND i.deleted_at IS NULL ORDER BY i.created_at, i.id`,
    [noteId],
  )
}

function notePreviewsByIdsRead(noteIds: readonly NoteId[]): Read<NotePreviewRow> {
  return makeRead(
    Sql`SELECT ${notePreviewColumnsSql()} FROM items i WHERE i.id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(noteIds)],
  )
}

export type NotePreview = DecodedRow<typeof notes, NotePreviewRow>

export async function getNotePreviewsByIds(
  db: LibraryReader,
  noteIds: readonly NoteId[],
): Promise<Map<string, NotePreview>> {
  if (noteIds.length === 0) return new Map()
  const rows = await readOnce(db, notePreviewsByIdsRead(noteIds))
  return new Map(rows.map((row) => [row.id, decodeRow(notes, row)]))
}
