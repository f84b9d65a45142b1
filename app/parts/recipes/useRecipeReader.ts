import { openRecipeStore } from '@fendles/client/recipes/openRecipeStore'
import { createRecipeReader, type RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import { useClient } from '../../base/library/useClient'

export function useRecipeReader(): RecipeReader {
  return createRecipeReader(openRecipeStore(useClient()))
}
