import { joinSql, Sql } from '@fendles/core/schema/sql'
import { NAMED_ROWS } from '@fendles/core/search/namesOnNotes'
import { namesIndexSql } from '../schema/namesIndexStatements'

const INDEXES = [
  Sql`items_fts`,
  Sql`entities_fts`,
  ...NAMED_ROWS.map(({ table }) => namesIndexSql(table)),
]
const WORDS_SQL = INDEXES.map((index) => Sql`SELECT term, doc FROM ${index}_vocab`)

/** The words of the search index, and how many notes or names contain each. */
export const KNOWN_WORDS_SQL = Sql`SELECT term, doc FROM (${joinSql(WORDS_SQL, ' UNION ALL ')})`
