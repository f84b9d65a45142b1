import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { MemberRole } from '@fendles/core/wire/sharing'
import { makeRead, type Read } from '../makeRead'
import { FENDLES_OF_NOTE_SQL, personNameSql, SHARED_FENDLES_SQL } from './sharedCopies'

type FendleOfNote = {
  id: FendleId
  name: string
  color: string | null
  /** Null for the person's own fendles, as are `ownerName` and `role`. */
  ownerId: AccountId | null
  ownerName: string | null
  role: MemberRole | null
}

/** Also works for someone else's note. */
export function fendlesOfNoteRead(noteId: NoteId): Read<FendleOfNote> {
  return makeRead(
    Sql`WITH filed (id) AS (${FENDLES_OF_NOTE_SQL})
    SELECT c.id, c.name, c.color, NULL AS ownerId, NULL AS ownerName, NULL AS role
      FROM filed JOIN categories c ON c.id = filed.id AND c.deleted_at IS NULL
    UNION SELECT f.fendle_id, f.name, f.color, f.owner_id,
      ${personNameSql(Sql`f.owner_id`)}, a.role
      FROM filed CROSS JOIN ${SHARED_FENDLES_SQL} WHERE f.fendle_id = filed.id
    ORDER BY 2 COLLATE NOCASE, 1`,
    [noteId],
  )
}

type LeftFendle = { id: FendleId; name: string | null; ownerName: string | null }

/**
 * Other people's fendles that the person can't open any more, but that still contain the note. Leaves out fendles that this
 * device knows nothing about, because the server has lost who shared them.
 */
export function leftFendlesOfNoteRead(noteId: NoteId): Read<LeftFendle> {
  return makeRead(
    Sql`SELECT ic.category_id AS id, lost.name, ifnull(lost.owner_name, (
        SELECT name FROM share_people WHERE fendle_id = ic.category_id AND role = 'owner'
      )) AS ownerName
    FROM item_categories ic JOIN items i ON i.id = ic.item_id AND i.deleted_at IS NULL
      LEFT JOIN (SELECT id, fendle_name AS name, owner_name FROM ended_shares
        UNION ALL SELECT inner.value ->> 'id', inner.value ->> 'name', owner_name
          FROM ended_shares, json_each(inner_fendles) AS inner) lost ON lost.id = ic.category_id
    WHERE ic.item_id = ? AND ic.deleted_at IS NULL
      AND ic.category_id NOT IN (SELECT id FROM categories)
      AND ic.category_id NOT IN (SELECT fendle_id FROM shared_fendle_copies)
    GROUP BY ic.category_id HAVING lost.id IS NOT NULL OR ownerName IS NOT NULL ORDER BY ic.category_id`,
    [noteId],
  )
}
