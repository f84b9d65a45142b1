import type { SavedThing } from '@fendles/client/reads/savedThings'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { LoadedRecipe, ReadyRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import type { RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'

/** The recipe whose page is open, as its sheets get it. */
export type OpenedRecipe = {
  thing: SavedThing
  /** The oldest of the notes that it is on. */
  noteId: NoteId | null
  recipe: LoadedRecipe
  reader: RecipeReader
}

/** One that has a version, as only those have foods. */
export type OpenedVersion = OpenedRecipe & { recipe: ReadyRecipe }
