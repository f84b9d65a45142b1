import { RECIPE_WORDING, recipeSourceWord } from '@fendles/app/parts/recipes/recipeWording'
import type { ReadingStatus } from '@fendles/app/parts/recipes/shown/readingStatus'
import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import {
  latestRecipeVideo,
  recipeVideoNoticeOf,
} from '@fendles/core/recipes/records/recipeVideoNotice'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import type { NoteSource } from '@fendles/core/wire/noteSource'

export type EmptyRecipe =
  { kind: 'reading'; line: string } | { kind: 'unread'; line: string; canTryAgain: boolean }

type Options = {
  recipe: LoadedRecipe
  reading: ReadingStatus
  source: Pick<NoteSource, 'kind' | 'platform'> | null
}

/**
 * What the page says if the recipe has no ingredients or steps. Null if it has some, or if the
 * person has to choose a version first.
 */
export function emptyRecipe({ recipe, reading, source }: Options): EmptyRecipe | null {
  if (isShown(recipe)) {
    const { ingredients, steps } = recipe.recipe
    if (ingredients.length + steps.length > 0) return null
  }
  if (recipe.status === 'choose') return null
  const word = recipeSourceWord({ kind: source?.kind ?? null, platform: source?.platform ?? null })
  if (reading === 'reading') return { kind: 'reading', line: RECIPE_WORDING.reading(word) }
  if (recipe.status === 'missing_version') {
    return { kind: 'unread', line: RECIPE_WORDING.missingVersion, canTryAgain: true }
  }
  const video = latestRecipeVideo(recipe.state.records)
  const notice = recipeVideoNoticeOf(video, source?.platform ?? null)
  return {
    kind: 'unread',
    line: notice?.sentence ?? RECIPE_WORDING.unread(word),
    canTryAgain: notice === null || notice.buttons.includes('retry'),
  }
}
