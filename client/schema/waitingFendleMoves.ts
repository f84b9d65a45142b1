import { quoteText, Sql } from '@fendles/core/schema/sql'
import { OPS_TABLE } from './syncStatements'

/**
 * True while the server has yet to hear that a fendle was moved or deleted. Until then others may see
 * the notes on it who no longer should.
 */
export const HAS_WAITING_FENDLE_MOVES_SQL = Sql`EXISTS (SELECT 1 FROM ps_crud
  WHERE data ->> '$.type' = ${quoteText(OPS_TABLE)} AND data ->> '$.data.entity' = 'category'
    AND (data ->> '$.data.op' = 'delete'
      OR json_type(data ->> '$.data.payload', '$.parentId') IS NOT NULL))`
