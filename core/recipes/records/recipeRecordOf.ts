import type { recipe_records } from '../../schema/recipeTables'
import type { StoredRow } from '../../schema/rowTypes'
import { parsedJson } from '../../values/parsedJson'
import { type RecipeRecord, recipeRecordContentSchema } from './recordContents'

/** Returns null if this app can't read the record. */
export function recipeRecordOf(row: StoredRow<typeof recipe_records>): RecipeRecord | null {
  const content = recipeRecordContentSchema.safeParse(parsedJson(row.content)).data
  return content
    ? {
        id: row.id,
        recipeId: row.recipe_id,
        revision: row.revision ?? 0,
        content,
        createdAt: row.created_at,
        updatedAt: row.updated_at,
        deletedAt: row.deleted_at,
      }
    : null
}
