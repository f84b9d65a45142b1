import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { openRecipeNetwork } from '@fendles/app/parts/recipes/service/recipeNetwork'
import type { NoteReading } from '@fendles/client/recipes/noteReadings'
import {
  chooseFoundRecipe,
  readingChoiceOf,
  readingChoiceRead,
} from '@fendles/client/recipes/readingChoices'
import type { ThingId } from '@fendles/core/ids/recordId'
import { useQuery } from '@tanstack/react-query'
import { foundRecipes, selectionOf } from './foundRecipes'

type Job = NonNullable<NoteReading['job']>

/** The recipes found in a source, the options for each, and the person's choices. */
export function useReadingReview(recipeId: ThingId, job: Job) {
  const client = useClient()
  const isOnline = useOnline()
  const { data: targets } = useRead(readingChoiceRead(job.id), readingChoiceOf)
  const { data, isError, refetch } = useQuery({
    queryKey: ['recipe-reading-choices', job.id, job.revision],
    queryFn: () => openRecipeNetwork(client).choices(recipeId, job.id),
    enabled: isOnline,
    // Always ask again, because the answer depends on the current state of the saved recipes.
    staleTime: 0,
    gcTime: 0,
  })
  const recipes = foundRecipes(job.content, { targets, comparison: data })

  function whyNot(): string | null {
    if (!isOnline) return RECIPE_WORDING.needsConnection
    if (data) return data.status === 'ready' ? null : NOT_COMPARED[data.status]
    return isError ? 'Could not compare saved recipes. Reconnect and try again.' : null
  }
  return {
    recipes,
    /** Null if nothing is chosen, or if the choice can't be saved right now. */
    selection: isOnline ? selectionOf(recipes, data) : null,
    /** Why the choice can't be saved right now. */
    whyNot: whyNot(),
    canCompareAgain: isOnline && isError,
    compareAgain: () => void refetch(),
    choose: (id: string, into: ThingId | null | undefined) =>
      void succeedsOrShowsError(
        client.write(chooseFoundRecipe, job.id, { recipeKey: id, into }),
        'These choices could not be saved on this phone',
      ),
  }
}

const NOT_COMPARED = {
  not_found: 'This reading is no longer available to compare. Your note is still saved.',
  changed: 'The reading changed. Check the recipes again before choosing.',
}
