import { Sql } from '@fendles/core/schema/sql'

/**
 * True for library facts with recipe edits that couldn't be saved. Excludes drafts that earlier
 * versions of the app have already sent.
 */
export const RECIPE_DRAFT_SQL = Sql`(name GLOB 'recipe-reader:[[]"*","draft",*' AND json_valid(value)
  AND value ->> '$.submittedOperationId' IS NULL AND json_array_length(value, '$.changes') > 0)`

/** The recipe id, from the name of a draft's row. */
export const RECIPE_OF_DRAFT_SQL = Sql`substr(name, length('recipe-reader:') + 1) ->> '$[2]'`

/** True for rows that store text while it is typed into a recipe, in case the app is killed. */
export const TYPED_RECIPE_SQL = Sql`(name GLOB 'recipe-reader:[[]"*","typed-edit",*'
  AND ${RECIPE_OF_DRAFT_SQL} IN (SELECT id FROM entities WHERE deleted_at IS NULL))`
