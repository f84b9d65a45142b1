import { Sql } from '@fendles/core/schema/sql'

/** The words of the search index, and how many notes or names contain each. */
export const KNOWN_WORDS_SQL = Sql`SELECT term, doc FROM (
  SELECT term, doc FROM items_fts_vocab UNION ALL SELECT term, doc FROM entities_fts_vocab)`
