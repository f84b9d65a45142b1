import type { NoteId } from '@fendles/core/ids/recordId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { groupBy } from '@fendles/core/values/groupBy'
import { recipe_origins } from '../storage/serverTables'
import type { Context } from './recipeRecords'
import type { NoteRecipe } from './recipesOfNote'

export type Origin = StoredRow<typeof recipe_origins>

/** Finds which recipes in a note have been saved before, and as which `recipe_id`. */
export function findOrigins(
  { rows }: Pick<Context, 'rows'>,
  noteId: NoteId,
  recipes: readonly NoteRecipe[],
): Map<NoteRecipe, Origin> {
  const unmatched = new Map(
    rows.where(recipe_origins, Sql`"note_id" = ?`, noteId).map((row) => [row.recipe_key, row]),
  )
  const originByRecipe = new Map<NoteRecipe, Origin>()
  const take = (recipe: NoteRecipe, origin: Origin | undefined) => {
    if (!origin) return
    originByRecipe.set(recipe, origin)
    unmatched.delete(origin.recipe_key)
  }
  for (const recipe of recipes) take(recipe, unmatched.get(recipe.key))
  // If one name disappeared from a source and one new name appeared, the recipe was probably renamed.
  const renamed = groupBy(
    recipes.filter((recipe) => !originByRecipe.has(recipe)),
    ({ source }) => source.id,
  )
  for (const [source, [recipe, ...others]] of renamed) {
    const remaining = [...unmatched.values()].filter(({ recipe_key: key }) =>
      key.startsWith(`${source} `),
    )
    if (recipe && others.length === 0 && remaining.length === 1) take(recipe, remaining[0])
  }
  return originByRecipe
}
