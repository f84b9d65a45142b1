import { quoteText, Sql } from '@fendles/core/schema/sql'
import { OP_ENTRY_TYPE } from './syncStatements'

/**
 * True while the server doesn't know yet that a fendle was created, moved or deleted. Until it knows about a move or
 * deletion, people who should have lost access may still see the fendle's notes.
 */
export const HAS_WAITING_FENDLE_MOVES_SQL = Sql`EXISTS (SELECT 1 FROM ps_crud
  WHERE data ->> '$.type' = ${quoteText(OP_ENTRY_TYPE)} AND data ->> '$.data.entity' = 'category'
    AND (data ->> '$.data.op' = 'delete'
      OR json_type(data ->> '$.data.payload', '$.parentId') IS NOT NULL))`
