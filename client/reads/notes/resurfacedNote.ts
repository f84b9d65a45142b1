import { timeBound } from '@fendles/core/dates/rowTime'
import { zonedDayRangeUtc } from '@fendles/core/dates/zones'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { isOpenSql } from '@fendles/core/tasks/taskConditions'
import { isInboxSql } from '../fendles/isInboxSql'
import { treeColourSql } from '../fendles/treeColour'
import { makeRead, type Read } from '../makeRead'
import { firstFendleSql, type NamedNote, namingColumnsSql } from './noteColumns'
import { isCountableNoteSql, isLiveNoteSql } from './noteConditions'

/** An old note that Home shows again. */
export type NoteToResurface = {
  id: NoteId
  /** The due day of the note's next task or the start of its next event, whichever comes first. */
  comingAt: string | null
  /** The fendle that the note has been on longest. Null if there is none, or if it is the Inbox or someone else's. */
  fendleName: string | null
}

type Search = {
  madeBefore: Date
  /** The local days in which to look for upcoming tasks and events, not including `until`. */
  from: string
  until: string
  zone: string
  /** A fendle is active if one of its notes has changed since then. */
  activeSince: Date
  except: readonly string[]
  /** Only looks at notes that are newer than this one. */
  after: NoteId | null
}

/** The oldest note with an upcoming task or event, or on an active fendle. Returns at most one row. */
export function noteToResurfaceRead(search: Search): Read<NoteToResurface> {
  const { madeBefore, from, until, zone, activeSince, except, after } = search
  return makeRead(
    Sql`WITH coming AS (SELECT link.item_id AS noteId, min(thing.at) AS at
      FROM (SELECT id, due_on AS at FROM entities t WHERE kind = 'task' AND deleted_at IS NULL
          AND due_on >= ?1 AND due_on < ?2 AND ${isOpenSql(Sql`t`)}
        UNION ALL SELECT id, starts_at FROM entities WHERE kind = 'event' AND deleted_at IS NULL
          AND NOT hidden_in_fendles AND starts_at >= ?6 AND starts_at < ?7) thing
      JOIN item_entities link ON link.entity_id = thing.id AND link.deleted_at IS NULL
      GROUP BY link.item_id)
    SELECT i.id, coming.at AS comingAt, fendle.name AS fendleName
    FROM items i LEFT JOIN coming ON coming.noteId = i.id
    LEFT JOIN categories fendle ON fendle.id = ${firstFendleSql(Sql`i`)} AND NOT ${isInboxSql(Sql`fendle`)}
    LEFT JOIN fendle_counts counted ON counted.fendle_id = fendle.id
    WHERE i.created_at < ?3 AND ${isCountableNoteSql(Sql`i`)} AND i.id NOT IN (SELECT value FROM json_each(?5))
      AND (?8 IS NULL OR (i.created_at, i.id) > (SELECT created_at, id FROM items WHERE id = ?8))
      AND (coming.at IS NOT NULL OR counted.last_activity_at > ?4)
    ORDER BY i.created_at, i.id LIMIT 1`,
    [
      from,
      until,
      timeBound(madeBefore),
      timeBound(activeSince),
      JSON.stringify(except),
      timeBound(zonedDayRangeUtc(from, zone).start),
      timeBound(zonedDayRangeUtc(until, zone).start),
      after,
    ],
  )
}

type ResurfacedNote = NamedNote & {
  id: string
  createdAt: string
  fendleColor: string | null
}

export function resurfacedNoteRead(noteId: NoteId): Read<ResurfacedNote> {
  return makeRead(
    Sql`SELECT i.id, ${namingColumnsSql(Sql`i`)},
      i.created_at AS createdAt, (SELECT ${treeColourSql(Sql`fendle`)} FROM categories fendle
        WHERE fendle.id = ${firstFendleSql(Sql`i`)}) AS fendleColor
    FROM items i WHERE i.id = ? AND ${isLiveNoteSql(Sql`i`)}`,
    [noteId],
  )
}
