import type { NoteToReview } from '@fendles/client/reads/notes/notesToReview'
import type { RecipeToReview } from '@fendles/client/recipes/review/recipesToReview'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { count } from '@fendles/core/wording/count'
import { openNote } from '../../base/frame/navigation/openNote'
import { openRecipe } from '../../parts/recipes/openRecipe'
import { RECIPE_WORDING } from '../../parts/recipes/recipeWording'

/** Something on the sync screen that the person may have to handle. */
export type ReviewLine = {
  title: string
  message: string
  action?: { label: string; onPress(): void }
}

/** The note's own page shows what went wrong, and offers to try again. */
export function noteLine(note: NoteToReview): ReviewLine {
  const { noteId, isTextRefused, failedFiles } = note
  const parts = [isTextRefused && 'Its text', failedFiles > 0 && count(failedFiles, 'file')]
  const verb = isTextRefused + failedFiles === 1 ? 'hasn’t' : 'haven’t'
  return {
    title: displayTitleOf(note),
    message: `${parts.filter(Boolean).join(' and ')} ${verb} reached the server. Open the note to see why.`,
    action: { label: 'Open note', onPress: () => openNote(noteId) },
  }
}

export function recipeLine(
  recipe: RecipeToReview,
  onDismiss: (recipe: RecipeToReview) => void,
): ReviewLine {
  const { recipeId, name, refused } = recipe
  if (name === null) {
    return {
      title: 'Changes to a deleted recipe',
      message: 'These changes were never saved, and the recipe no longer exists.',
      action: { label: 'Dismiss', onPress: () => onDismiss(recipe) },
    }
  }
  const review = () => openRecipe(recipeId, refused > 0 ? 'recovery' : 'edit')
  return {
    title: `Changes to “${name}” need review`,
    message: refused > 0 ? RECIPE_WORDING.changedElsewhere : UNSAVED,
    action: { label: 'Review', onPress: review },
  }
}

const UNSAVED = 'Your edits to the recipe couldn’t be saved yet.'
