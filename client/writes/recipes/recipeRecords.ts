import type { AccountId, ThingId } from '@fendles/core/ids/recordId'
import { recipeContextOf } from '@fendles/core/recipes/recipeContext'
import type { recipe_records } from '@fendles/core/schema/recipeTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import type { things } from '@fendles/core/schema/things'
import {
  type RecipeContext,
  type RecipeRecordPayload,
  recipeRecordPayloadSchema,
} from '@fendles/core/wire/payloads/recipeAction'
import type { LibraryReader } from '../../database/port'

export type RecipeRecord = {
  id: string
  recipeId: ThingId
  revision: number
  content: RecipeRecordPayload['content']
  createdAt: string
  updatedAt: string
  deletedAt: string | null
}

/** Everything that is recorded about a recipe, deleted records too. */
export async function readRecipeRecords(
  db: LibraryReader,
  userId: AccountId,
  recipeId: ThingId,
): Promise<RecipeRecord[]> {
  const rows = await readRecordRows(db, userId, recipeId)
  return rows.map((row) => ({
    id: row.id,
    recipeId: row.recipe_id,
    revision: row.revision ?? 0,
    content: recipeRecordPayloadSchema.shape.content.parse(JSON.parse(row.content ?? 'null')),
    createdAt: row.created_at,
    updatedAt: row.updated_at,
    deletedAt: row.deleted_at,
  }))
}

/** What a change of the recipe is planned over; null for a recipe that isn't here. */
export async function readRecipeContext(
  db: LibraryReader,
  userId: AccountId,
  recipeId: ThingId,
): Promise<RecipeContext | null> {
  const recipe = await db.get<StoredRow<typeof things>>('SELECT * FROM entities WHERE id = ?', [
    recipeId,
  ])
  return recipe && recipeContextOf(recipe, await readRecordRows(db, userId, recipeId))
}

function readRecordRows(
  db: LibraryReader,
  userId: AccountId,
  recipeId: ThingId,
): Promise<StoredRow<typeof recipe_records>[]> {
  return db.getAll('SELECT * FROM recipe_records WHERE user_id = ? AND recipe_id = ? ORDER BY id', [
    userId,
    recipeId,
  ])
}
