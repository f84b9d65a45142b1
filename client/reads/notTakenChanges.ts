import { quoteText, Sql } from '@fendles/core/schema/sql'
import { OTHERS_WOULD_SEE_CODE } from '@fendles/core/wire/othersWouldSee'
import type { RefusalReason } from '../schema/deviceTables'
import { isRefusedNoteSql, payloadFieldSql } from '../schema/refusedNote'
import { makeRead, type Read } from './makeRead'
import { MAX_NAMING_CHARS } from './notes/noteColumns'

/** A change that the server refused or that could never be sent, and the current state of what it was about. */
export type NotTakenChange = {
  opId: string
  entity: string
  reason: RefusalReason
  code: string | null
  message: string | null
  refusedAt: string
  /** The name or title that the change would have set. */
  sentName: string | null
  /** If the change is a correction, the field of the note that it corrects, such as "due_at". */
  field: string | null
  /** 0 if the note, thing or fendle doesn't exist in the library. */
  isHere: number
  /** The name of the thing or fendle. */
  name: string | null
  title: string | null
  content: string | null
  fendleNames: string | null
}

/**
 * Leaves out all changes to a refused new note, because the whole note is reported instead. Also
 * leaves out `OTHERS_WOULD_SEE_CODE` refusals if the note is now deleted.
 */
export function notTakenRead(since = ''): Read<NotTakenChange> {
  const field = (name: string) => payloadFieldSql(Sql`n`, name)
  return makeRead(
    Sql`SELECT n.op_id AS opId, n.entity, n.reason, n.code, n.message, n.refused_at AS refusedAt,
      ifnull(${field('name')}, ${field('title')}) AS sentName, ${field('field')} AS field,
      coalesce(c.id, e.id, i.id, s.id) IS NOT NULL AS isHere,
      ifnull(c.name, e.name) AS name, ifnull(i.title, s.title) AS title,
      substr(ifnull(i.content, s.content), 1, ${MAX_NAMING_CHARS}) AS content,
      (SELECT group_concat(ifnull(own.name, (SELECT name FROM shared_fendle_copies
          WHERE fendle_id = filing.category_id LIMIT 1)), ', ')
        FROM item_categories filing
        LEFT JOIN categories own ON own.id = filing.category_id AND own.deleted_at IS NULL
        WHERE filing.item_id = i.id AND filing.deleted_at IS NULL) AS fendleNames
    FROM refused_writes n
      LEFT JOIN categories c ON c.id = n.entity_id AND c.deleted_at IS NULL
      LEFT JOIN entities e ON e.id = ifnull(${field('recipeId')}, n.entity_id)
        AND e.deleted_at IS NULL
      LEFT JOIN items i ON i.id = n.entity_id AND i.deleted_at IS NULL
      LEFT JOIN shared_note_copies s ON s.id = n.entity_id
    WHERE n.refused_at >= ? AND NOT ${isRefusedNoteSql(Sql`n.entity_id`)}
      AND (i.id IS NOT NULL OR n.code IS NOT ${quoteText(OTHERS_WOULD_SEE_CODE)})
    ORDER BY n.refused_at DESC, n.op_id DESC`,
    [since],
  )
}
