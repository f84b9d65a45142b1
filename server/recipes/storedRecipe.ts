import type { ThingId } from '@fendles/core/ids/recordId'
import { type LoadedRecipe, recipeOfRecords } from '@fendles/core/recipes/reader/loadRecipe'
import { recipeContextOf } from '@fendles/core/recipes/records/recipeContext'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { AccountRows } from '../storage/accountRows'
import { recipeRecords } from './recipeRecords'

/** A recipe as shown on its page. */
export function storedRecipe(rows: AccountRows, recipeId: ThingId): LoadedRecipe | null {
  const thing = rows.find(things, recipeId)
  if (thing?.kind !== 'recipe' || thing.deleted_at !== null) return null
  const context = recipeContextOf(thing, rows.where(recipe_records, Sql`"recipe_id" = ?`, recipeId))
  return recipeOfRecords({ recipeId, context, records: recipeRecords(rows, recipeId) })
}
