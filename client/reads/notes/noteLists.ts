import { timeBound } from '@fendles/core/dates/rowTime'
import type { UtcRange } from '@fendles/core/dates/zones'
import { isOnFendleItselfSql, isUnderFendleSql } from '@fendles/core/fendles/notesOnFendles'
import type { SmartFendleFilters } from '@fendles/core/fendles/smartFendle'
import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { joinSql, quoteText, Sql } from '@fendles/core/schema/sql'
import { openTaskCountSql } from '@fendles/core/tasks/taskConditions'
import type { FendleScope } from '../fendles/fendlePage'
import { smartFendleSql } from '../fendles/smartFendles'
import { JSON_LIST_SQL, makeRead, type Read } from '../makeRead'
import { type PackedRows, packedJsonRead, packedRead } from '../packedRead'
import {
  editedAtSql,
  firstFendleSql,
  MAX_NAMING_CHARS,
  type NamedNote,
  namingColumnsSql,
  namingValues,
} from './noteColumns'
import {
  isCountableNoteSql,
  isFendleHereSql,
  isOnNoFendleSql,
  isTopLevelSql,
} from './noteConditions'
import { noteCoversSql } from './noteCovers'

// A list reads only what it needs to sort and filter all its notes. Visible rows read the rest.

const lists = {
  all: { condition: isCountableNoteSql(Sql`i`), time: Sql`created_at` },
  unfiled: {
    // The fendle is checked first, because that is faster than checking for tasks and excludes most notes.
    condition: Sql`${isOnNoFendleSql(Sql`i`)} AND ${isCountableNoteSql(Sql`i`)}`,
    time: Sql`created_at`,
  },
  archived: {
    condition: Sql`i.deleted_at IS NULL AND i.status = 'archived' AND ${isTopLevelSql(Sql`i`)}`,
    time: Sql`updated_at`,
  },
} as const

export type NoteList =
  | { kind: keyof typeof lists }
  | { kind: 'fendle'; scope: FendleScope }
  | { kind: 'smart'; filters: SmartFendleFilters }

/** Additional facts about all notes of a list. Each one makes the query slower. */
export type NoteFact = 'editedAt' | 'fendleIds' | 'naming'

export type ListedNote = {
  id: NoteId
  createdAt: string
  editedAt?: string
  /** In the order the note was filed on them. */
  fendleIds?: readonly FendleId[]
} & Partial<NamedNote>

/** Only works for notes that were read with the fact `naming`. */
export function nameOfListed(note: ListedNote): string {
  return displayTitleOf({ ...EMPTY_TEXTS, ...note })
}

const EMPTY_TEXTS = {
  title: null,
  content: null,
  sourceUrl: null,
  enrichment: null,
  recordedMs: null,
}

const NAMING_PARTS = Object.entries(namingValues(Sql`i`, MAX_NAMING_CHARS))

const factValues: Record<NoteFact, Sql> = {
  editedAt: Sql`'editedAt', ${editedAtSql(Sql`i`)}`,
  fendleIds: Sql`'fendleIds', (SELECT json_group_array(category_id) FROM (
    SELECT ic.category_id FROM item_categories ic
    WHERE ic.item_id = i.id AND ic.deleted_at IS NULL AND ${isFendleHereSql(Sql`ic.category_id`)}
    ORDER BY ic.created_at, ic.category_id))`,
  naming: joinSql(NAMING_PARTS.map(([name, value]) => Sql`${quoteText(name)}, ${value}`)),
}

export function listedNotesRead(
  list: NoteList,
  facts: readonly NoteFact[],
): Read<PackedRows<ListedNote>> {
  const values = [
    Sql`'id', i.id`,
    Sql`'createdAt', i.created_at`,
    ...facts.map((fact) => factValues[fact]),
  ]
  const { sql, params } = whereAndOrder(list)
  return packedJsonRead(
    Sql`SELECT json_object(${joinSql(values)}) AS json_row FROM items i ${sql}`,
    params,
  )
}

/** Checks every note, so live results are throttled. */
export function noteCountRead(list: keyof typeof lists): Read<{ count: number }> {
  const sql = Sql`SELECT count(*) AS count FROM items i WHERE ${lists[list].condition}`
  return { ...makeRead(sql), throttleMs: 1000 }
}

/** Returns at most one row if all notes of the list are on the same fendles, otherwise two. */
export function filingsInListRead(list: NoteList): Read<{ fendleIds: string }> {
  const { sql, params } = whereAndOrder(list)
  return makeRead(
    Sql`SELECT DISTINCT fendleIds FROM (SELECT (SELECT json_group_array(category_id) FROM (
        SELECT ic.category_id FROM item_categories ic
        WHERE ic.item_id = i.id AND ic.deleted_at IS NULL AND ${isFendleHereSql(Sql`ic.category_id`)}
        ORDER BY ic.category_id)) AS fendleIds
      FROM items i ${sql}) LIMIT 2`,
    params,
  )
}

function whereAndOrder(list: NoteList): { sql: Sql; params: string[] } {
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

export type NoteRowText = NamedNote & {
  id: NoteId
  createdAt: string
  editedAt: string
  /** The fendle that the note has been on longest. */
  fendleId: FendleId | null
  openTasks: number
  /** JSON for `noteCovers`. */
  covers: string | null
}

const SELECT_ROWS_SQL = Sql`SELECT i.id, ${namingColumnsSql(Sql`i`, MAX_NAMING_CHARS)},
    i.created_at AS createdAt, ${editedAtSql(Sql`i`)} AS editedAt,
    ${firstFendleSql(Sql`i`)} AS fendleId, ${openTaskCountSql(Sql`i`)} AS openTasks,
    ${noteCoversSql(Sql`i`)} AS covers
  FROM items i`

/** The first notes of a list, shown while the whole list is being read. */
export function firstNoteRowsRead(list: NoteList, limit: number): Read<NoteRowText> {
  const { sql, params } = whereAndOrder(list)
  return makeRead(Sql`${SELECT_ROWS_SQL} ${sql} LIMIT ?`, [...params, limit])
}

export function noteRowsRead(noteIds: readonly NoteId[]): Read<NoteRowText> {
  return makeRead(Sql`${SELECT_ROWS_SQL} WHERE i.id IN ${JSON_LIST_SQL}`, [JSON.stringify(noteIds)])
}

export function savedNoteRowsRead({ start, end }: UtcRange): Read<NoteRowText> {
  return makeRead(
    Sql`${SELECT_ROWS_SQL} WHERE i.created_at >= ? AND i.created_at < ? AND ${isCountableNoteSql(Sql`i`)}
    ORDER BY i.created_at DESC, i.id`,
    [timeBound(start), timeBound(end)],
  )
}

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

/** Notes about a thing. For an occurrence of a repeating event, includes the series' notes. */
export function noteRowsOfThingRead(thingId: ThingId): Read<NoteRowText> {
  return makeRead(
    Sql`${SELECT_ROWS_SQL} WHERE i.deleted_at IS NULL AND ${isTopLevelSql(Sql`i`)} AND i.id IN (
      SELECT item_id FROM item_entities WHERE deleted_at IS NULL
        AND entity_id IN (?, (SELECT occurrence_of FROM entities WHERE id = ?)))
    ORDER BY i.created_at DESC, i.id`,
    [thingId, thingId],
  )
}
