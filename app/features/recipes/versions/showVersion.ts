import type { ThingId } from '@fendles/core/ids/recordId'
import type { RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import { RecipeChangedError } from '@fendles/core/recipes/records/recipeRuleError'
import type { RecipeContext } from '@fendles/core/wire/payloads/recipeAction'

/** Selects the version to show. Retries once if the recipe has changed since `seen`. */
export async function showVersion(
  reader: Pick<RecipeReader, 'selectVersion' | 'compareVersions'>,
  recipeId: ThingId,
  { versionId: sourceRevisionId, seen: expected }: { versionId: string; seen: RecipeContext },
): Promise<void> {
  try {
    await reader.selectVersion(recipeId, { expected, sourceRevisionId })
  } catch (error) {
    if (!(error instanceof RecipeChangedError)) throw error
    const { context, selectedId } = await reader.compareVersions(recipeId)
    if (selectedId === sourceRevisionId) return
    await reader.selectVersion(recipeId, { expected: context, sourceRevisionId })
  }
}
