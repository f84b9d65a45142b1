import { isoNow } from '@fendles/core/dates/rowTime'
import type { ThingId } from '@fendles/core/ids/recordId'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { readStep } from '@fendles/core/recipes/amounts/stepLine'
import { liveRecordsOf } from '@fendles/core/recipes/records/liveRecords'
import type { ChangeTarget, RecipeVersion } from '@fendles/core/recipes/records/recordContents'
import { note_sources } from '@fendles/core/schema/noteTables'
import { hasLines } from '../recipes/reading/foundRecipe'
import { recipesInData } from '../recipes/reading/recipesInData'
import { recipeRecords, writeRecipeRecord } from '../recipes/recipeRecords'
import type { Recipes } from '../recipes/recipes'
import { hideUnread } from '../recipes/unreadRecipe'
import type { AccountRows } from '../storage/accountRows'
import { source_words } from '../storage/serverTables'
import { sampleId, sampleNoteId, sampleThingId } from './sampleOperations'
import { dataOf } from './samplePage'
import type { SampleNote, SampleThing } from './sampleTypes'

/**
 * Reads the recipes of a sample note immediately, without waiting for the background job. The recipe of a page can get
 * a history: first an earlier version of the page is read, then the recipe is corrected, then the current page is read.
 */
export async function readRecipes(
  rows: AccountRows,
  recipes: Recipes,
  { note, page }: SampleNote,
): Promise<void> {
  const noteId = sampleNoteId(note)
  const read = () => recipes.readOnRequest(rows.account, noteId, new AbortController().signal)
  const recipe = page?.recipe
  if (!recipe) {
    await read()
    // Hides the placeholder that `read` shows if the note links to a page that isn't read yet.
    hideUnread({ rows, now: isoNow() }, noteId)
    return
  }
  const readPage = async (version: SampleThing) => {
    const found = { recipes: recipesInData([dataOf(version)]).filter(hasLines), is_recipe: true }
    rows.save(source_words, { id: noteId, note_id: noteId, blocks: [], ...found })
    await read()
  }
  const kind = recipe.isFilm ? 'video' : 'website'
  rows.update(note_sources, noteId, { read_status: 'read', title: page.name, kind })
  if (page.before) await readPage({ ...page, recipe: { ...recipe, ...page.before } })
  correct(rows, sampleThingId(page), page.corrections ?? [])
  await readPage(page)
  // Marks the page as unread again. A background job reads it later, as it does for other notes.
  rows.update(note_sources, noteId, { read_status: 'reading', title: null, kind: 'website' })
  rows.remove(source_words, noteId)
}

function correct(
  rows: AccountRows,
  recipeId: ThingId,
  corrections: NonNullable<SampleThing['corrections']>,
): void {
  const [version] = liveRecordsOf(recipeRecords(rows, recipeId), 'source_revision')
  for (const correction of version ? corrections : []) {
    const target = version && targetOf(version.content, correction)
    if (!target) throw new Error(`No line of the recipe has “${correction.line}”.`)
    const id = sampleId(`change of ${recipeId} ${correction.line}`)
    const content = { kind: 'personal_change', sourceRevisionId: version.id, target } as const
    writeRecipeRecord({ rows, now: isoNow() }, recipeId, { id, content })
  }
}

function targetOf(
  { ingredients, steps }: RecipeVersion,
  { line, to }: { line: string; to: string },
): ChangeTarget | null {
  const ingredient = ingredients.find(({ text }) => text.includes(line))
  if (ingredient?.id) {
    const value = { ...ingredient, ...readIngredient({ text: to, group: null }, 'metric') }
    return { type: 'ingredient', id: ingredient.id, value }
  }
  const step = steps.find(({ text }) => text.includes(line))
  const { measures, durationSeconds } = readStep(to)
  return step?.id
    ? { type: 'step', id: step.id, value: { ...step, text: to, measures, durationSeconds } }
    : null
}
