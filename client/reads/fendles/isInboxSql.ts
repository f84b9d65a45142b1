import { Sql } from '@fendles/core/schema/sql'

/** The SQL version of `isInboxFendle`. Takes the query's alias for `categories`. */
export function isInboxSql(fendle: Sql): Sql {
  return Sql`(${fendle}.parent_id IS NULL AND lower(trim(${fendle}.name)) = 'inbox')`
}
