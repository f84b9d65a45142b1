import type { Sql } from '@fendles/core/schema/sql'
import { tableByName } from '../schema/tables'

/**
 * The tables whose changes can affect a query. Searches the SQL for table names, which our queries
 * use for nothing else.
 */
export function tablesRead(sql: Sql): string[] {
  return [...new Set(sql.match(/\w+/g))].flatMap((word) => {
    // SQLite reports changes to a full-text index as changes to its `_data` table.
    const searchIndex = /^\w+_fts(?=$|_vocab$)/.exec(word)
    if (searchIndex) return `${searchIndex[0]}_data`
    return tableByName(word) || word.startsWith('ps_') ? word : []
  })
}
