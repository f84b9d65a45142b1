import { Sql } from '@fendles/core/schema/sql'

/** The rule of `isInboxFendle`, over the alias under which the caller reads `categories`. */
export function isInboxSql(fendle: Sql): Sql {
  return Sql`(${fendle}.parent_id IS NULL AND lower(trim(${fendle}.name)) = 'inbox')`
}
