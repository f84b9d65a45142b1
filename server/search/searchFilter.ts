import type { SQLInputValue } from 'node:sqlite'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { ARCHIVED_NOTES_SQL, noteFilterSql, SENT_FILES_SQL } from '@fendles/core/search/noteFilter'
import type { searchByMeaningRequestSchema } from '@fendles/core/wire/search'
import type { z } from 'zod'
import { withOwnThingsSql } from '../storage/ownTables'

export type SearchFilters = Omit<
  z.output<typeof searchByMeaningRequestSchema>,
  'q' | 'limit' | 'offset'
>

/** SQL that selects the given notes that match the filters. Takes the account as "?1" and the ids as "?2". */
export function shownNotesStatement(filters: SearchFilters): { sql: Sql; params: SQLInputValue[] } {
  const { sql, params } = noteFilterSql(
    {
      fendleId: filters.category_id ? idFrom<FendleId>(filters.category_id) : undefined,
      onlyHere: filters.only_here !== undefined,
      hasTask: filters.has_task && true,
      kinds: filters.kinds,
      content: filters.content,
      savedAfter: filters.saved_after,
      savedBefore: filters.saved_before,
    },
    { files: SENT_FILES_SQL },
  )
  return {
    sql: Sql`${OWN_ROWS_SQL} SELECT i.id FROM items i
      WHERE i.id IN (SELECT value FROM json_each(?2)) AND i.deleted_at IS NULL
        ${filters.include_archived ? Sql`` : Sql`AND i.rowid NOT IN (${ARCHIVED_NOTES_SQL})`}
        ${sql === '' ? Sql`` : Sql`AND ${sql}`}`,
    params,
  }
}

/** Limits these tables to one account's rows, because the conditions come from devices, which have no others. */
const OWN_ROWS_SQL = withOwnThingsSql(
  Sql`categories`,
  Sql`item_categories`,
  Sql`shared_fendle_copies`,
  Sql`attachments`,
  Sql`recordings`,
  Sql`note_sources`,
)
