import type { ThingId } from '@fendles/core/ids/recordId'
import type { StateRecord, StoredRecipe } from '@fendles/core/recipes/reader/recipeStore'
import { KINDS_OF_COOKING, recipeContextOf } from '@fendles/core/recipes/records/recipeContext'
import { recipeRecordOf } from '@fendles/core/recipes/records/recipeRecordOf'
import type { recipe_records } from '@fendles/core/schema/recipeTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { MAIN_OPS_SQL } from '../../schema/uploadQueue'
import { JSON_LIST_SQL, jsonObjectSql, makeRead, type Read } from '../makeRead'

export type RecipeRow = {
  recipeId: ThingId
  name: string
  nameStatus: string
  attributes: string
  records: string
  /** Changes that are still queued or that the server has refused. */
  changes: string
}

const RECORD_VALUES: Record<keyof StoredRow<typeof recipe_records>, Sql> = {
  id: Sql`r.id`,
  user_id: Sql`r.user_id`,
  recipe_id: Sql`r.recipe_id`,
  revision: Sql`r.revision`,
  content: Sql`r.content`,
  created_at: Sql`r.created_at`,
  updated_at: Sql`r.updated_at`,
  deleted_at: Sql`r.deleted_at`,
}

type Change = {
  opId: string
  entity: 'recipe_record' | 'recipe_action'
  recordIds: string[]
  isRefused: 0 | 1
  error: string | null
}

const CHANGE_VALUES: Record<keyof Change, Sql> = {
  opId: Sql`c.opId`,
  entity: Sql`c.entity`,
  recordIds: Sql`json(iif(c.entity = 'recipe_record', json_array(c.entityId), (
    SELECT json_group_array(part.value ->> '$.entityId')
    FROM json_each(c.payload, '$.operations') part
    WHERE part.value ->> '$.entity' = 'recipe_record')))`,
  isRefused: Sql`c.isRefused`,
  error: Sql`c.error`,
}

// Materialized, so that the upload queue is read only once for any number of recipes.
const CHANGES_SQL = Sql`changes AS MATERIALIZED (
  SELECT op_id AS opId, entity, entity_id AS entityId, payload, message AS error, 1 AS isRefused,
    payload ->> '$.recipeId' AS recipeId
  FROM refused_writes WHERE entity IN ('recipe_record', 'recipe_action') AND json_valid(payload)
  UNION ALL
  SELECT op_id, entity, entity_id, payload, last_error, 0, payload ->> '$.recipeId'
  FROM ${MAIN_OPS_SQL} LEFT JOIN upload_attempts USING (op_id)
  WHERE entity IN ('recipe_record', 'recipe_action'))`

/**
 * Reads recipes with all their records, even deleted ones. During a cooking session, pass its
 * `cookId` to leave out other records about cooking: there can be years of them, and the recipe is
 * read again at each step.
 */
export function recipesRead(recipeIds: readonly ThingId[], cookId?: string): Read<RecipeRow> {
  const isOfOtherCook = Sql`r.content ->> '$.kind' IN ${JSON_LIST_SQL} AND r.id != ?`
  const cook = cookId === undefined ? [] : [JSON.stringify(KINDS_OF_COOKING), cookId]
  return makeRead(
    Sql`WITH ${CHANGES_SQL}
    SELECT e.id AS recipeId, e.name, e.name_status AS nameStatus, e.attributes,
      (SELECT json_group_array(${jsonObjectSql(RECORD_VALUES)}) FROM recipe_records r
        WHERE r.recipe_id = e.id ${cookId === undefined ? Sql`` : Sql`AND NOT (${isOfOtherCook})`}) AS records,
      (SELECT json_group_array(${jsonObjectSql(CHANGE_VALUES)})
        FROM changes c WHERE c.recipeId = e.id) AS changes
    FROM entities e WHERE e.id IN ${JSON_LIST_SQL} AND e.kind = 'recipe'`,
    [...cook, JSON.stringify(recipeIds)],
  )
}

export function recipeOfRow(row: RecipeRow): StoredRecipe {
  const { name, nameStatus: name_status, attributes } = row
  const rows: StoredRow<typeof recipe_records>[] = JSON.parse(row.records)
  const changes: Change[] = JSON.parse(row.changes)
  const refused = changes.filter(({ isRefused }) => isRefused)
  return {
    recipeId: row.recipeId,
    context: recipeContextOf({ name, name_status, attributes }, rows),
    state: {
      records: rows
        .flatMap((record) => recipeRecordOf(record) ?? [])
        .map((record) => {
          const itsChanges = changes.filter(({ recordIds }) => recordIds.includes(record.id))
          return { ...record, ...statusAfter(itsChanges) }
        }),
      conflicts: refused.filter(({ entity }) => entity === 'recipe_record'),
      groupConflicts: refused.filter(({ entity }) => entity === 'recipe_action'),
    },
  }
}

function statusAfter(changes: readonly Change[]): Pick<StateRecord, 'status' | 'error'> {
  const failed = changes.find(({ isRefused, error }) => isRefused || error)
  if (failed) return { status: 'failed', error: failed.error }
  return { status: changes.length > 0 ? 'pending' : 'saved', error: null }
}
