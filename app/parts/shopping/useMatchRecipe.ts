import type { ThingId } from '@fendles/core/ids/recordId'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { failure } from '@fendles/core/wording/failure'
import { useState } from 'react'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { useClient } from '../../base/library/useClient'
import { servingsWording } from '../recipes/recipeFacts'
import { saveServings } from '../recipes/saveServings'
import { useRecipeReader } from '../recipes/useRecipeReader'

/** Sets a recipe to the servings just chosen for the shopping list, so that nobody shops for 11 and cooks for 7. */
export function useMatchRecipe(): (recipeId: ThingId, servings: number) => void {
  const client = useClient()
  const reader = useRecipeReader()
  const [inTurn] = useState(createSerialQueue)
  return (recipeId, servings) => {
    const saving = inTurn(() => saveServings(client, { recipeId, reader, servings }))
    const object = `the recipe to ${servingsWording(servings)}`
    void succeedsOrShowsError(saving, failure({ verb: 'set', object }))
  }
}
