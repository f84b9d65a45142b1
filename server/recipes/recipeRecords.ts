import type { ThingId } from '@fendles/core/ids/recordId'
import { recipeRecordOf } from '@fendles/core/recipes/records/recipeRecordOf'
import {
  type RecipeRecord,
  type RecipeRecordContent,
  recipeRecordContentSchema,
} from '@fendles/core/recipes/records/recordContents'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import type { AccountRows } from '../storage/accountRows'

export type Context = { rows: AccountRows; now: string }

/** Includes deleted records. */
export function recipeRecords(rows: AccountRows, recipeId: ThingId): RecipeRecord[] {
  const stored = rows.where(recipe_records, Sql`"recipe_id" = ?`, recipeId)
  return stored.flatMap((row) => recipeRecordOf(row) ?? [])
}

/**
 * Adds or replaces a record. Its `revision` increases, so that the server notices if a device later
 * sends a change to the old content.
 */
export function writeRecipeRecord(
  { rows, now }: Context,
  recipeId: ThingId,
  { id, content }: { id: string; content: RecipeRecordContent },
): void {
  const before = rows.find(recipe_records, id)
  rows.save(recipe_records, {
    id,
    user_id: rows.account,
    recipe_id: recipeId,
    // Devices ignore invalid records, so a mistake must cause an error here.
    content: recipeRecordContentSchema.parse(content),
    revision: (before?.revision ?? 0) + 1,
    created_at: before?.created_at ?? now,
    updated_at: now,
    deleted_at: null,
  })
}
