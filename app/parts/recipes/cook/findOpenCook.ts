import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { liveRecordsOf } from '@fendles/core/recipes/records/liveRecords'

export function findOpenCook(recipe: LoadedRecipe) {
  if (recipe.status !== 'ready') return null
  const cooks = liveRecordsOf(recipe.state.records, 'cooking_session')
  const open = cooks.find(
    ({ content }) => content.finishedAt === null && content.sourceRevisionId === recipe.id,
  )
  return open ?? null
}
