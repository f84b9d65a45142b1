import type { SavedThing } from '@fendles/client/reads/savedThings'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { LoadedRecipe, ReadyRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import type { RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'

export type OpenedRecipe = {
  thing: SavedThing
  /** The oldest note that contains the recipe. */
  noteId: NoteId | null
  recipe: LoadedRecipe
  reader: RecipeReader
}

/** An opened recipe whose nutrition can be estimated. */
export type OpenedVersion = OpenedRecipe & { recipe: ReadyRecipe }
