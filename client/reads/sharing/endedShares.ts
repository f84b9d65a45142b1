import { quoteText, Sql } from '@fendles/core/schema/sql'
import type { ShareEnd } from '@fendles/core/wire/sharing'
import { makeRead, type Read } from '../makeRead'

/** A note or fendle of another person that this one lost. */
export type EndedShare = {
  /** The note's or the fendle's. */
  id: string
  kind: 'note' | 'fendle'
  fendle: string | null
  owner: string | null
  reason: ShareEnd
  endedAt: string
  /** One's own that are still on the fendle, or on one in it. */
  notes: number
  /** One's own that were there when it ended. */
  notesThen: number
}

export const SEEN_END_PREFIX = 'share-end-seen:'

/** A lost fendle, a row of `ended_shares`, with those in it that the person still doesn't see. */
export const lostWithSql = (end: Sql) => Sql`(SELECT ${end}.id
  UNION SELECT inner.value ->> 'id' FROM json_each(${end}.inner_fendles) AS inner
    WHERE inner.value ->> 'id' NOT IN (SELECT fendle_id FROM shared_fendle_copies))`

const SELECT_ENDS_SQL = Sql`SELECT e.id, e.kind, e.fendle_name AS fendle, e.owner_name AS owner,
    e.reason, e.ended_at AS endedAt,
    ifnull(e.note_count, 0) AS notesThen,
    (SELECT count(DISTINCT i.id) FROM item_categories ic JOIN items i ON i.id = ic.item_id
      WHERE ic.category_id IN ${lostWithSql(Sql`e`)} AND ic.deleted_at IS NULL
        AND i.deleted_at IS NULL) AS notes
  FROM ended_shares e`

/** For the place where the note or fendle was. */
export function endedShareRead(id: string): Read<EndedShare> {
  return makeRead(Sql`${SELECT_ENDS_SQL} WHERE e.id = ?`, [id])
}

/** What others ended, and the person hasn't seen on this device yet. The latest first. */
export function unseenEndedSharesRead(): Read<EndedShare> {
  return makeRead(
    Sql`${SELECT_ENDS_SQL} WHERE e.reason <> 'left' AND NOT EXISTS (SELECT 1 FROM client_state seen
      WHERE seen.name = ${quoteText(SEEN_END_PREFIX)} || e.id AND seen.value >= e.ended_at)
    ORDER BY e.ended_at DESC, e.id`,
  )
}
