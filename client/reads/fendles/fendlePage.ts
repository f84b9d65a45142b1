import { FENDLES_INSIDE_SQL } from '@fendles/core/fendles/notesOnFendles'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { chosenNoteIdSql, OPEN_LIST_ROW_SQL } from '@fendles/core/tasks/taskConditions'
import type { TaskReadRow } from '@fendles/core/tasks/taskRow'
import { JSON_LIST_SQL, makeRead, type Read } from '../makeRead'
import { isCountableNoteSql, isLiveNoteSql } from '../notes/noteConditions'
import { type RecentNote, selectNoteCardsSql } from '../notes/recentNotes'
import { DAY_ORDER_SQL, SELECT_TASKS_SQL } from '../tasks/taskReads'
import { liveThingsOfKindSql } from '../things/thingsOfKind'

export type FendleScope = {
  fendleId: FendleId
  /** Whether nested fendles are left out. */
  onlyHere: boolean
}

type Part = FendleScope & { limit: number }

/** Returns no row until the notes have been counted for the first time. */
export function noteCountInFendleRead({ fendleId, onlyHere }: FendleScope): Read<{ n: number }> {
  const counted = onlyHere
    ? Sql`(SELECT count(*) FROM counted_notes n WHERE n.fendle_id = c.fendle_id)`
    : Sql`notes`
  return makeRead(Sql`SELECT ${counted} AS n FROM fendle_counts c WHERE fendle_id = ?`, [fendleId])
}

/**
 * If a fendle has at least this many notes, it is faster to go through all notes by age than to collect those of
 * the fendle.
 */
const MIN_MANY_NOTES = 1000

/** Contains one query for large fendles and one for small ones. The query that isn't needed gets a limit of 0. */
export function notesInFendleRead({ fendleId, onlyHere, limit }: Part): Read<RecentNote> {
  const newest = Sql`${isCountableNoteSql(Sql`i`)} ORDER BY i.created_at DESC, i.id`
  const { sql: counted } = noteCountInFendleRead({ fendleId, onlyHere })
  const limitIf = (condition: Sql) => Sql`iif(ifnull((${counted}), 0) ${condition}, ?, 0)`
  return makeRead(
    Sql`WITH RECURSIVE ${fendlesOfScopeSql(onlyHere)},
      of_many(id) AS (SELECT i.id FROM items i INDEXED BY items_created_idx
        WHERE i.deleted_at IS NULL AND ${isInsideSql(Sql`i.id`)} AND ${newest}
        LIMIT ${limitIf(Sql`>= ${MIN_MANY_NOTES}`)}),
      of_few(id) AS (SELECT i.id FROM items i
        WHERE i.id IN (SELECT ic.item_id FROM inside CROSS JOIN item_categories ic
          ON ic.category_id = inside.id AND ic.deleted_at IS NULL) AND ${newest}
        LIMIT ${limitIf(Sql`< ${MIN_MANY_NOTES}`)})
    ${selectNoteCardsSql({ filing: Sql`ic.category_id IN inside AND ic.category_id <> ?` })}
    WHERE i.id IN (SELECT id FROM of_many UNION ALL SELECT id FROM of_few)
    ORDER BY i.created_at DESC, i.id`,
    [fendleId, fendleId, limit, fendleId, limit, fendleId],
  )
}

/** Reads the notes in `ids`, in any order. */
export function noteCardsInFendleRead(
  fendleId: FendleId,
  ids: readonly string[],
): Read<RecentNote> {
  return makeRead(
    Sql`WITH RECURSIVE ${FENDLES_INSIDE_SQL}
    ${selectNoteCardsSql({ filing: Sql`ic.category_id IN inside AND ic.category_id <> ?` })} WHERE i.id IN ${JSON_LIST_SQL}`,
    [fendleId, fendleId, JSON.stringify(ids)],
  )
}

export type PlaceOnFendle = {
  id: ThingId
  name: string
  address: string | null
  notes: number
  createdAt: string
  updatedAt: string
  /** A JSON list of the fendles that the place is on, directly or through a note. */
  fendleIds: string
  total: number
}

/** The newest places that are on the fendle directly or through a note, and their total number. */
export function placesInFendleRead({ fendleId, onlyHere, limit }: Part): Read<PlaceOnFendle> {
  const notesOfPlace = Sql`item_entities link
    JOIN items note ON note.id = link.item_id AND ${isLiveNoteSql(Sql`note`)}
    WHERE link.entity_id = entities.id AND link.deleted_at IS NULL`
  return makeRead(
    Sql`WITH RECURSIVE ${fendlesOfScopeSql(onlyHere)},
      held(id) AS (SELECT ec.entity_id FROM inside
          CROSS JOIN entity_categories ec ON ec.category_id = inside.id AND ec.deleted_at IS NULL
        UNION ALL SELECT link.entity_id FROM inside
          CROSS JOIN item_categories ic ON ic.category_id = inside.id AND ic.deleted_at IS NULL
          CROSS JOIN items note ON note.id = ic.item_id AND ${isLiveNoteSql(Sql`note`)}
          CROSS JOIN item_entities link ON link.item_id = note.id AND link.deleted_at IS NULL),
      listed(id, total) AS MATERIALIZED (SELECT entities.id, count(*) OVER () FROM entities
        WHERE entities.id IN held AND ${liveThingsOfKindSql('place')}
        ORDER BY entities.created_at DESC, entities.id LIMIT ?)
    SELECT entities.id, entities.name, entities.formatted_address AS address,
      (SELECT count(DISTINCT note.id) FROM ${notesOfPlace}) AS notes,
      entities.created_at AS createdAt, entities.updated_at AS updatedAt,
      (SELECT json_group_array(id) FROM (
        SELECT category_id AS id FROM entity_categories
          WHERE entity_id = entities.id AND deleted_at IS NULL
        UNION SELECT category_id FROM item_categories WHERE deleted_at IS NULL
          AND item_id IN (SELECT note.id FROM ${notesOfPlace}))) AS fendleIds,
      listed.total
    FROM listed JOIN entities ON entities.id = listed.id
    ORDER BY entities.created_at DESC, entities.id`,
    [fendleId, limit],
  )
}

export function openTasksInFendleRead({
  fendleId,
  onlyHere,
  limit,
}: Part): Read<TaskReadRow & { total: number }> {
  return makeRead(
    Sql`WITH RECURSIVE ${fendlesOfScopeSql(onlyHere)},
      linked(id) AS (SELECT link.entity_id FROM inside
        CROSS JOIN item_categories ic ON ic.category_id = inside.id AND ic.deleted_at IS NULL
        CROSS JOIN item_entities link ON link.item_id = ic.item_id AND link.deleted_at IS NULL),
      listed(id, total) AS MATERIALIZED (SELECT entities.id, count(*) OVER ()
        FROM entities INDEXED BY entities_open_task_idx
        JOIN items ON items.id = ${chosenNoteIdSql(Sql`entities`)}
        LEFT JOIN entities parent_task ON parent_task.id = entities.parent_entity_id
        WHERE coalesce(entities.parent_entity_id, entities.id) IN linked
          AND ${isInsideSql(Sql`items.id`)} AND ${OPEN_LIST_ROW_SQL}
        ORDER BY ${TASK_ORDER_SQL} LIMIT ?)
    SELECT task.*, (SELECT total FROM listed LIMIT 1) AS total
    FROM (${SELECT_TASKS_SQL} WHERE entities.id IN (SELECT id FROM listed)
      ORDER BY ${TASK_ORDER_SQL}) task`,
    [fendleId, limit],
  )
}

const TASK_ORDER_SQL = Sql`${DAY_ORDER_SQL}, entities.created_at, entities.id`

/** The returned SQL has one parameter, the fendle's id. */
export function fendlesOfScopeSql(onlyHere: boolean): Sql {
  return onlyHere ? Sql`inside(id) AS (SELECT ?)` : FENDLES_INSIDE_SQL
}

function isInsideSql(noteId: Sql): Sql {
  return Sql`EXISTS (SELECT 1 FROM item_categories filing
    WHERE filing.item_id = ${noteId} AND filing.deleted_at IS NULL AND filing.category_id IN inside)`
}
