import type { ListedRecipe } from '@fendles/core/shopping/shoppingList'
import { failure } from '@fendles/core/wording/failure'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { useClient } from '../../base/library/useClient'
import { openRecipe } from '../../parts/recipes/openRecipe'
import { servingsWording } from '../../parts/recipes/recipeFacts'
import { saveServings } from '../../parts/recipes/saveServings'
import { useRecipeReader } from '../../parts/recipes/useRecipeReader'

/** Opens a recipe for as many people as the shopping list, so that nobody shops for 11 and cooks for 7. */
export function useOpenListedRecipe(): (listed: ListedRecipe) => void {
  const client = useClient()
  const reader = useRecipeReader()
  return ({ recipeId, servings }) => {
    if (servings !== null) {
      const saving = saveServings(client, { recipeId, reader, servings })
      const object = `the recipe to ${servingsWording(servings)}`
      void succeedsOrShowsError(saving, failure({ verb: 'set', object }))
    }
    afterSheetDismissed(() => openRecipe(recipeId))
  }
}
