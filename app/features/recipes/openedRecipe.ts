import { type ReadResult, useRead } from '@fendles/app/base/library/useRead'
import { useRecipeReader } from '@fendles/app/parts/recipes/useRecipeReader'
import { type RecipeRow, recipeOfRow, recipesRead } from '@fendles/client/reads/recipes/recipesRead'
import type { SavedThing } from '@fendles/client/reads/things/savedThings'
import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import type { NoteId } from '@fendles/core/ids/recordId'
import {
  type LoadedRecipe,
  loadedRecipe,
  type ReadyRecipe,
} from '@fendles/core/recipes/reader/loadRecipe'
import type { RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'

export type OpenedRecipe = {
  thing: SavedThing
  /** The oldest note that contains the recipe. */
  noteId: NoteId | null
  /** Its `id` is the id of the version shown. `thing.thingId` is the id of the recipe. */
  recipe: LoadedRecipe
  /** Also saves changes to the recipe. */
  reader: RecipeReader
}

/** An opened recipe with a version on the page, which nutrition estimates need. */
export type OpenedVersion = OpenedRecipe & { recipe: ReadyRecipe }

/** Null until it has loaded. */
export function useOpenedRecipe({ thing, notes }: ThingOnPage): ReadResult<OpenedRecipe | null> {
  const reader = useRecipeReader()
  const { data: recipe, ...read } = useRead(recipesRead([thing.thingId]), toLoadedRecipe)
  const noteId = notes.at(-1)?.noteId ?? null
  return { ...read, data: recipe && { thing, noteId, recipe, reader } }
}

function toLoadedRecipe([row]: readonly RecipeRow[]): LoadedRecipe | null {
  return row ? loadedRecipe(recipeOfRow(row)) : null
}
