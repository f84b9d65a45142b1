/*
 * Finds the recipes in a file of a note, and saves the ones that a person picks from them. The
 * file is read in an asynchronous step that can be stopped, while adding works on the recipes
 * already found and returns one answer per key, in the order of the keys.
 */
import type { NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import type { ExtractedPdfRecipe } from '@fendles/core/wire/pdfDocument'
import type { StoredFiles } from '../files/storedFiles'
import { refreshNote } from '../notes/changeNoteText'
import type { AccountRows } from '../storage/accountRows'
import { restoreRecipeInNote } from './readingChoices'
import { findOrigins } from './recipeOrigins'
import type { Context } from './recipeRecords'
import { type NoteRecipe, recipeSourceOfFile, recipesInSource } from './recipesOfNote'
import { addToRecipe, saveRecipe } from './saveRecipes'

type ChosenRecipes = { noteId: NoteId; recipeKeys: readonly string[] }

export async function recipesToPick(
  rows: AccountRows,
  { files, noteId, fileId }: { files: StoredFiles; noteId: NoteId; fileId: string },
  stopped: AbortSignal,
): Promise<NoteRecipe[]> {
  const note = rows.find(notes, noteId)
  const file = files.ofNote(rows.account, noteId).find(({ id }) => id === fileId)
  // An unknown note, or a file that doesn't belong to it, gives an empty list and not an error.
  if (!note || !file) return []
  return recipesInSource(rows, note, await recipeSourceOfFile(rows, { note, file }, stopped))
}

export function addFromFile(
  context: Context,
  recipes: readonly NoteRecipe[],
  { noteId, recipeKeys }: ChosenRecipes,
): ExtractedPdfRecipe[] {
  const { rows, now } = context
  const note = refreshNote(rows, noteId, now)
  // Looked up before anything is saved, so "already_added" refers to what existed before this
  // call.
  const origins = findOrigins(context, noteId, recipes)
  return recipeKeys.map((key) => {
    const recipe = recipes.find((one) => one.key === key)
    // Comparing with null covers two cases: a missing note gives undefined here, and a deleted one
    // gives its time of deletion.
    if (!recipe || note?.deleted_at !== null) {
      return {
        key,
        title: '',
        status: 'not_found',
        recipeId: null,
        reason: 'This recipe is no longer in the file.',
      }
    }
    const origin = origins.get(recipe) ?? null
    const saved = saveRecipe(context, note, recipe, { origin })
    const { recipeId } = saved
    const answer = { key, title: recipe.name, recipeId, reason: null }
    if (saved.outcome !== 'removed') {
      return { ...answer, status: origin ? 'already_added' : 'added' }
    }
    // The person had removed this recipe, and now chose it again.
    restoreRecipeInNote(context, note, recipeId)
    addToRecipe(context, note, { recipe, recipeId, origin })
    return { ...answer, status: 'added' }
  })
}
