import { openRecipeStore } from '@fendles/client/recipes/openRecipeStore'
import { createRecipeReader, type RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import { useClient } from '../../base/library/useClient'

/** Reads and changes the recipes of the open library. */
export function useRecipeReader(): RecipeReader {
  return createRecipeReader(openRecipeStore(useClient()))
}
