import type { ThingId } from '@fendles/core/ids/recordId'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'

type Ingredients = {
  recipeId: ThingId
  /** A JSON list of ingredient names. */
  names: string
}

/**
 * Reads the ingredients of each recipe's selected version, with the person's changes, for the
 * search. Leaves out older recipes, which store their ingredients in their attributes.
 */
export function recipeIngredientsRead(): Read<Ingredients> {
  const live = (record: Sql, kind: string) =>
    Sql`${record}.content ->> '$.kind' = ${quoteText(kind)} AND ${record}.deleted_at IS NULL`
  const isChangedIngredient = Sql`${live(Sql`change`, 'personal_change')}
    AND change.content ->> '$.target.type' = 'ingredient'`
  // Joins two ids with `||`, because comparing them as a pair would be twenty times slower.
  return makeRead(
    Sql`SELECT chosen.recipe_id AS recipeId, (SELECT json_group_array(line.value ->> '$.text')
        FROM json_each(version.content, '$.ingredients') line
        WHERE version.id || (line.value ->> '$.id') NOT IN (
          SELECT (change.content ->> '$.sourceRevisionId') || (change.content ->> '$.target.id')
          FROM recipe_records change WHERE ${isChangedIngredient})) AS names
    FROM recipe_records chosen
    JOIN recipe_records version ON version.id = chosen.content ->> '$.sourceRevisionId'
    WHERE ${live(Sql`chosen`, 'selection')}
    UNION ALL
    SELECT change.recipe_id, json_array(change.content ->> '$.target.value.text')
    FROM recipe_records change
    WHERE ${isChangedIngredient} AND change.content ->> '$.target.value.text' IS NOT NULL`,
  )
}

export function recipeIngredients(
  rows: readonly Ingredients[],
): ReadonlyMap<string, readonly string[]> {
  const all = new Map<string, string[]>()
  for (const { recipeId, names } of rows) {
    all.set(recipeId, [...(all.get(recipeId) ?? []), ...(JSON.parse(names) as string[])])
  }
  return all
}
