import type { Sql } from '@fendles/core/schema/sql'
import { tableByName } from '../schema/tables'

/** The tables whose changes can change what a statement reads. In our SQL, only they bear their names. */
export function tablesRead(sql: Sql): string[] {
  return [...new Set(sql.match(/\w+/g))].flatMap((word) => {
    // A full-text table keeps its index in a table of its own, and only that one's changes get known.
    const searchIndex = /^\w+_fts(?=$|_vocab$)/.exec(word)
    if (searchIndex) return `${searchIndex[0]}_data`
    return tableByName(word) || word.startsWith('ps_') ? word : []
  })
}
