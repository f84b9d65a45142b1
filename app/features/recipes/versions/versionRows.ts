import { servingsWording } from '@fendles/app/parts/recipes/recipeFacts'
import type { LoadedRecords } from '@fendles/core/recipes/reader/loadRecipe'
import { composeRecipe } from '@fendles/core/recipes/records/composeRecipe'
import { count } from '@fendles/core/wording/count'
import { factLine } from '@fendles/core/wording/factLine'

export type VersionRow = { id: string; title: string; summary: string }

export function versionRows({
  versions,
  personalChanges,
}: Pick<LoadedRecords, 'versions' | 'personalChanges'>): VersionRow[] {
  return versions.map(({ id, content }) => {
    const changes = personalChanges.filter((change) => change.content.sourceRevisionId === id)
    const recipe = composeRecipe(
      content,
      changes.map((change) => change.content),
    )
    const facts = [
      servingsWording(recipe.yield),
      count(recipe.ingredients.length, 'ingredient'),
      count(recipe.steps.length, 'step'),
    ]
    return { id, title: recipe.title, summary: factLine(facts) ?? '' }
  })
}
