import { Sql } from '@fendles/core/schema/sql'
import { MAIN_OPS_SQL } from './uploadQueue'

/**
 * True while the server doesn't know yet that a fendle was created, moved or deleted. Until it knows about a move or
 * deletion, people who should have lost access may still see the fendle's notes.
 */
export const HAS_WAITING_FENDLE_MOVES_SQL = Sql`EXISTS (SELECT 1 FROM ${MAIN_OPS_SQL}
  WHERE entity = 'category' AND (op = 'delete' OR json_type(payload, '$.parentId') IS NOT NULL))`
