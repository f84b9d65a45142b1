import { quoteText, Sql } from '@fendles/core/schema/sql'
import type { ShareEnd } from '@fendles/core/wire/sharing'
import { makeRead, type Read } from '../makeRead'

/** Someone else's note or fendle that the person no longer has access to. */
export type EndedShare = {
  /** The id of the note or fendle. */
  id: string
  kind: 'note' | 'fendle'
  fendle: string | null
  owner: string | null
  reason: ShareEnd
  endedAt: string
  /** How many of the person's own notes are still in the fendle. */
  notes: number
  /** How many of the person's own notes were in the fendle when access ended. */
  notesThen: number
}

export const SEEN_END_PREFIX = 'share-end-seen:'

/**
 * Selects the id of a fendle that the person lost access to, and the ids of its nested fendles, unless the person can
 * still see them through another share. `end` is a row of `ended_shares`.
 */
export const lostFendleIdsSql = (end: Sql) => Sql`(SELECT ${end}.id
  UNION SELECT inner.value ->> 'id' FROM json_each(${end}.inner_fendles) AS inner
    WHERE inner.value ->> 'id' NOT IN (SELECT fendle_id FROM shared_fendle_copies))`

const SELECT_ENDS_SQL = Sql`SELECT e.id, e.kind, e.fendle_name AS fendle, e.owner_name AS owner,
    e.reason, e.ended_at AS endedAt,
    ifnull(e.note_count, 0) AS notesThen,
    (SELECT count(DISTINCT i.id) FROM item_categories ic JOIN items i ON i.id = ic.item_id
      WHERE ic.category_id IN ${lostFendleIdsSql(Sql`e`)} AND ic.deleted_at IS NULL
        AND i.deleted_at IS NULL) AS notes
  FROM ended_shares e`

export function endedShareRead(id: string): Read<EndedShare> {
  return makeRead(Sql`${SELECT_ENDS_SQL} WHERE e.id = ?`, [id])
}

/**
 * Leaves out shares that the person left themselves, and fendles inside a shared one that had none of their notes. The
 * owner may have created such a fendle there by mistake.
 */
export function unseenEndedSharesRead(): Read<EndedShare> {
  return makeRead(
    Sql`${SELECT_ENDS_SQL} WHERE e.reason <> 'left'
      AND (e.kind = 'note' OR e.note_count IS NOT NULL) AND NOT EXISTS (SELECT 1 FROM client_state seen
      WHERE seen.name = ${quoteText(SEEN_END_PREFIX)} || e.id AND seen.value >= e.ended_at)
    ORDER BY e.ended_at DESC, e.id`,
  )
}

/** Fendles that the person can't see any more, but in which others still see the person's notes. */
export function fendlesWithNotesLeftRead(): Read<EndedShare> {
  return makeRead(
    Sql`SELECT * FROM (${SELECT_ENDS_SQL}) WHERE kind = 'fendle' AND notes > 0
    ORDER BY endedAt DESC, id`,
  )
}
