import { timeBound } from '@fendles/core/dates/rowTime'
import type { UtcRange } from '@fendles/core/dates/zones'
import type { SmartFendleFilters } from '@fendles/core/fendles/smartFendle'
import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/links/displayTitle'
import { joinSql, quoteText, Sql } from '@fendles/core/schema/sql'
import type { FendleScope } from './fendlePage'
import { JSON_LIST_SQL, makeRead, type Read } from './makeRead'
import { firstFendleSql, type NamedNote, namingColumnsSql, namingValues } from './noteColumns'
import {
  isCountableNoteSql,
  isFendleHereSql,
  isLooseNoteSql,
  isOnFendleItselfSql,
  isTopLevelSql,
  isUnderFendleSql,
} from './noteConditions'
import { type PackedRows, packedRead } from './packedRead'
import { smartFendleSql } from './smartFendles'
import { openTaskCountSql } from './taskConditions'

// A list of all notes reads of each only what sorts and filters it, and of those in view their words.

/** The lists of notes: which ones they hold, and by which time they are sorted. */
const lists = {
  all: { condition: isCountableNoteSql(Sql`i`), time: Sql`created_at` },
  unfiled: {
    // Most notes are on a fendle, which is found sooner than whether they are a task.
    condition: Sql`${isLooseNoteSql(Sql`i`)} AND ${isCountableNoteSql(Sql`i`)}`,
    time: Sql`created_at`,
  },
  archived: {
    condition: Sql`i.deleted_at IS NULL AND i.status = 'archived' AND ${isTopLevelSql(Sql`i`)}`,
    time: Sql`updated_at`,
  },
} as const

/** One of them, the notes of a fendle, or those that a smart fendle finds. */
export type NoteList =
  | { kind: keyof typeof lists }
  | { kind: 'fendle'; scope: FendleScope }
  | { kind: 'smart'; filters: SmartFendleFilters }

/** What a list can need to know of all its notes; each costs time. */
export type NoteFact = 'editedAt' | 'fendleIds' | 'words'

export type ListedNote = {
  id: NoteId
  createdAt: string
  editedAt?: string
  /** In the order of their filing. */
  fendleIds?: readonly FendleId[]
} & Partial<NamedNote>

/** The name of a note whose words were read. */
export function nameOfListed(note: ListedNote): string {
  return displayTitleOf({ ...WITHOUT_WORDS, ...note })
}

const WITHOUT_WORDS = {
  title: null,
  content: null,
  sourceUrl: null,
  enrichment: null,
  recordedMs: null,
}

/** Enough of a text to name the note by. */
const NAMING_CHARS = 300

const NAMING_PARTS = Object.entries(namingValues(Sql`i`, NAMING_CHARS))

const factValues: Record<NoteFact, Sql> = {
  editedAt: Sql`'editedAt', i.updated_at`,
  fendleIds: Sql`'fendleIds', (SELECT json_group_array(category_id) FROM (
    SELECT ic.category_id FROM item_categories ic
    WHERE ic.item_id = i.id AND ic.deleted_at IS NULL AND ${isFendleHereSql(Sql`ic.category_id`)}
    ORDER BY ic.created_at, ic.category_id))`,
  words: joinSql(NAMING_PARTS.map(([name, value]) => Sql`${quoteText(name)}, ${value}`)),
}

/**
 * All notes of a list, the newest first, as one JSON text: in browsers the way of fifty thousand rows
 * from the database to the page takes four times as long as reading them.
 */
export function listedNotesRead(
  list: NoteList,
  facts: readonly NoteFact[],
): Read<{ notes: string }> {
  const values = [
    Sql`'id', i.id`,
    Sql`'createdAt', i.created_at`,
    ...facts.map((fact) => factValues[fact]),
  ]
  const { sql, params } = newest(list)
  return makeRead(
    Sql`SELECT '[' || coalesce(group_concat(note), '') || ']' AS notes FROM (
      SELECT json_object(${joinSql(values)}) AS note FROM items i ${sql})`,
    params,
  )
}

/** Looks at every note, so it follows a moment behind, as the counts of fendles do. */
export function noteCountRead(list: keyof typeof lists): Read<{ count: number }> {
  const sql = Sql`SELECT count(*) AS count FROM items i WHERE ${lists[list].condition}`
  return { ...makeRead(sql), throttleMs: 1000 }
}

/** One row where all notes of the list are on the same fendles, or none; otherwise two. */
export function filingsInListRead(list: NoteList): Read<{ fendleIds: string }> {
  const { sql, params } = newest(list)
  return makeRead(
    Sql`SELECT DISTINCT fendleIds FROM (SELECT (SELECT json_group_array(category_id) FROM (
        SELECT ic.category_id FROM item_categories ic
        WHERE ic.item_id = i.id AND ic.deleted_at IS NULL AND ${isFendleHereSql(Sql`ic.category_id`)}
        ORDER BY ic.category_id)) AS fendleIds
      FROM items i ${sql}) LIMIT 2`,
    params,
  )
}

const parsed = new WeakMap<object, ListedNote[]>()

/** Live reads give everybody the same row until it changes. */
export function listedNotes([row]: readonly { notes: string }[]): ListedNote[] {
  if (!row) return NO_NOTES
  const notes = parsed.get(row) ?? (JSON.parse(row.notes) as ListedNote[])
  parsed.set(row, notes)
  return notes
}

const NO_NOTES: ListedNote[] = []

function newest(list: NoteList): { sql: Sql; params: string[] } {
  if (list.kind === 'fendle') {
    const { fendleId, onlyHere } = list.scope
    const onFendle = onlyHere ? isOnFendleItselfSql(Sql`i`) : isUnderFendleSql(Sql`i`)
    return {
      sql: Sql`WHERE ${isCountableNoteSql(Sql`i`)} AND ${onFendle} ORDER BY i.created_at DESC, i.id`,
      params: [fendleId],
    }
  }
  if (list.kind === 'smart') {
    const { sql, params } = smartFendleSql(list.filters)
    return { sql: Sql`WHERE ${sql} ORDER BY i.created_at DESC, i.id`, params }
  }
  const { condition, time } = lists[list.kind]
  return { sql: Sql`WHERE ${condition} ORDER BY i.${time} DESC, i.id`, params: [] }
}

/** All that a row of a list shows. */
export type NoteRowText = NamedNote & {
  id: NoteId
  createdAt: string
  editedAt: string
  /** On which it was filed first. */
  fendleId: FendleId | null
  openTasks: number
}

const SELECT_ROWS_SQL = Sql`SELECT i.id, ${namingColumnsSql(Sql`i`, NAMING_CHARS)},
    i.created_at AS createdAt, i.updated_at AS editedAt,
    ${firstFendleSql(Sql`i`)} AS fendleId, ${openTaskCountSql(Sql`i`)} AS openTasks
  FROM items i`

/** The first notes of a list, to show at once while all of them are read. */
export function firstNoteRowsRead(list: NoteList, limit: number): Read<NoteRowText> {
  const { sql, params } = newest(list)
  return makeRead(Sql`${SELECT_ROWS_SQL} ${sql} LIMIT ?`, [...params, limit])
}

export function noteRowsRead(noteIds: readonly NoteId[]): Read<NoteRowText> {
  return makeRead(Sql`${SELECT_ROWS_SQL} WHERE i.id IN ${JSON_LIST_SQL}`, [JSON.stringify(noteIds)])
}

/** Those that were saved in this time, the newest first. */
export function savedNoteRowsRead({ start, end }: UtcRange): Read<NoteRowText> {
  return makeRead(
    Sql`${SELECT_ROWS_SQL} WHERE i.created_at >= ? AND i.created_at < ? AND ${isCountableNoteSql(Sql`i`)}
    ORDER BY i.created_at DESC, i.id`,
    [timeBound(start), timeBound(end)],
  )
}

/** When each of those was saved, where nothing else of them shows. */
export function savedNoteTimesRead({ start, end }: UtcRange): Read<PackedRows<SavedTime>> {
  return packedRead(
    makeRead(
      Sql`SELECT i.created_at AS savedAt FROM items i
      WHERE i.created_at >= ? AND i.created_at < ? AND ${isCountableNoteSql(Sql`i`)}`,
      [timeBound(start), timeBound(end)],
    ),
    ['savedAt'],
  )
}

export type SavedTime = { savedAt: string }

/** The notes that name a thing, the newest first: as many as a search counts for it. */
export function noteRowsOfThingRead(thingId: ThingId): Read<NoteRowText> {
  return makeRead(
    Sql`${SELECT_ROWS_SQL} WHERE i.deleted_at IS NULL AND ${isTopLevelSql(Sql`i`)} AND i.id IN (
      SELECT item_id FROM item_entities WHERE entity_id = ? AND deleted_at IS NULL)
    ORDER BY i.created_at DESC, i.id`,
    [thingId],
  )
}
