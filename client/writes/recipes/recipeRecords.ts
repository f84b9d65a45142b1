import type { AccountId, ThingId } from '@fendles/core/ids/recordId'
import { recipeContextOf } from '@fendles/core/recipes/records/recipeContext'
import { recipeRecordOf } from '@fendles/core/recipes/records/recipeRecordOf'
import type { RecipeRecord } from '@fendles/core/recipes/records/recordContents'
import type { recipe_records } from '@fendles/core/schema/recipeTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import type { things } from '@fendles/core/schema/things'
import type { RecipeContext } from '@fendles/core/wire/payloads/recipeAction'
import type { LibraryReader } from '../../database/port'

/** Includes deleted records. */
export async function readRecipeRecords(
  db: LibraryReader,
  userId: AccountId,
  recipeId: ThingId,
): Promise<RecipeRecord[]> {
  const rows = await readRecordRows(db, userId, recipeId)
  return rows.flatMap((row) => recipeRecordOf(row) ?? [])
}

/** The state of a recipe that a change is based on; null if the recipe isn't on this device. */
export async function readRecipeContext(
  db: LibraryReader,
  userId: AccountId,
  recipeId: ThingId,
): Promise<RecipeContext | null> {
  const recipe = await db.get<StoredRow<typeof things>>(Sql`SELECT * FROM entities WHERE id = ?`, [
    recipeId,
  ])
  return recipe && recipeContextOf(recipe, await readRecordRows(db, userId, recipeId))
}

function readRecordRows(
  db: LibraryReader,
  userId: AccountId,
  recipeId: ThingId,
): Promise<StoredRow<typeof recipe_records>[]> {
  return db.getAll(
    Sql`SELECT * FROM recipe_records WHERE user_id = ? AND recipe_id = ? ORDER BY id`,
    [userId, recipeId],
  )
}
