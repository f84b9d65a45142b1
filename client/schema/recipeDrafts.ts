import { Sql } from '@fendles/core/schema/sql'

/**
 * True for the rows of `client_state` with edits of recipes that couldn't be saved. Drafts that earlier
 * versions of the app sent are none.
 */
export const RECIPE_DRAFT_SQL = Sql`(name GLOB 'recipe-reader:[[]"*","draft",*' AND json_valid(value)
  AND value ->> '$.submittedOperationId' IS NULL AND json_array_length(value, '$.changes') > 0)`

/** The recipe of such a row. */
export const RECIPE_OF_DRAFT_SQL = Sql`substr(name, length('recipe-reader:') + 1) ->> '$[2]'`

/** True for the rows with what somebody was typing into a recipe when the app ended. */
export const TYPED_RECIPE_SQL = Sql`(name GLOB 'recipe-reader:[[]"*","typed-edit",*'
  AND ${RECIPE_OF_DRAFT_SQL} IN (SELECT id FROM entities WHERE deleted_at IS NULL))`
