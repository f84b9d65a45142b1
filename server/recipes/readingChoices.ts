import { createHash } from 'node:crypto'
import type { ThingId } from '@fendles/core/ids/recordId'
import { foldName } from '@fendles/core/ids/textFolding'
import { liveRecords } from '@fendles/core/recipes/records/liveRecords'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type {
  FoundFacts,
  ReadingChoices,
  ReadingRestoreAnswer,
  ReadingRestoreRequest,
  ReadingSelectionAnswer,
  ReadingSelectionRequest,
} from '@fendles/core/wire/recipes'
import { restoreThing } from '../operations/thingDeletion'
import { servingsOf } from './reading/recipeVersion'
import { findOrigins } from './recipeOrigins'
import { type Context, recipeRecords, writeRecipeRecord } from './recipeRecords'
import type { Note, NoteRecipe } from './recipesOfNote'
import { addToRecipe, removalReason, saveRecipe } from './saveRecipes'
import type { JobRecord } from './sourceJobs'

/** A finished job whose recipes the person reviews, with the recipes that its note contains now. */
export type Review = { job: JobRecord; note: Note; recipes: readonly NoteRecipe[] }

const MAX_OFFERED = 20

/** The options for each recipe that a reading found: save it, add it to a saved recipe, or restore it. */
export function readingChoices(context: Context, review: Review): ReadingChoices {
  const { job, note } = review
  const found = foundNow(review)
  if (!found) return { status: 'changed' }
  const savedRecipes = offeredRecipes(context, review)
  return {
    status: 'ready',
    jobRevision: job.revision,
    candidates: found.map((recipe) => {
      const candidate = { recipeKey: recipe.key, sourceOrigin: recipe.source.origin }
      const recipeId = recipeOf(context, review, recipe)
      const reason = recipeId && removalReason(context, note, recipeId)
      if (!reason) return { candidate, says: factsOf(recipe), savedRecipes }
      const restore = { recipeId, expected: stateOf(context, note, recipeId) }
      return { candidate, savedRecipes, unavailableReason: reason, restore }
    }),
  }
}

function factsOf({ found }: NoteRecipe): FoundFacts {
  const { ingredients, equipment, steps, servings } = found
  const { count } = servingsOf(servings)
  return { yield: count, ingredients: ingredients.map(({ text }) => text), equipment, steps }
}

export function selectRecipes(
  context: Context,
  review: Review,
  { choices }: ReadingSelectionRequest,
): ReadingSelectionAnswer {
  const { job, note } = review
  const found = foundNow(review)
  const chosen = choices.map((choice) => ({
    ...choice,
    recipe: found?.find(
      ({ key, source }) => key === choice.key && source.origin === choice.sourceOrigin,
    ),
  }))
  const isStale = chosen.some(({ recipe, existingRecipe: existing }) => {
    if (!recipe) return true
    if (!existing) return isRemoved(context, review, recipe)
    const isSame = existing.expected === stateOf(context, note, existing.recipeId)
    return !isSame || existing.jobRevision !== job.revision
  })
  if (isStale) return { status: 'changed' }

  const origins = findOrigins(context, note.id, review.recipes)
  const saved = chosen.flatMap(({ recipe, existingRecipe: existing }) => {
    if (!recipe) return []
    const origin = origins.get(recipe) ?? null
    if (!existing) return saveRecipe(context, note, recipe, { origin })
    return addToRecipe(context, note, { recipe, recipeId: existing.recipeId, origin })
  })
  if (saved.every(({ outcome }) => outcome === 'less')) return { status: 'incomplete' }
  const content = { ...job.content, status: 'ready' as const, automaticReview: false }
  writeRecipeRecord(context, job.recipeId, { id: job.id, content })
  return {
    status: 'ready',
    recipes: saved.map(({ recipe, recipeId }) => ({
      recipeId,
      key: recipe.key,
      sourceOrigin: recipe.source.origin,
    })),
  }
}

/** Restores a recipe that the person deleted, or only removed from the note. */
export function restoreRecipe(
  context: Context,
  review: Review,
  { recipeId, expected, ...found }: ReadingRestoreRequest,
): ReadingRestoreAnswer {
  const { job, note } = review
  if (!context.rows.find(things, recipeId)) return { status: 'not_found' }
  if (expected !== stateOf(context, note, recipeId)) return { status: 'changed' }
  restoreRecipeInNote(context, note, recipeId)
  // Such a job is about this recipe only, so there is nothing left to choose.
  if (job.content.automaticReview) selectRecipes(context, review, { choices: [found] })
  return { status: 'ready' }
}

export function restoreRecipeInNote(
  context: Context,
  note: Pick<Note, 'id'>,
  recipeId: ThingId,
): void {
  const { rows, now } = context
  restoreThing({ ...context, madeAt: now }, recipeId)
  rows.update(thingLinks, pairId(note.id, recipeId), { deleted_at: null, updated_at: now })
}

/** The recipes that the job found. Null if one has changed or is no longer in the note. */
function foundNow({ job, recipes }: Review): NoteRecipe[] | null {
  const found = job.content.candidates.map(({ recipeKey, sourceOrigin, sourceVersion }) =>
    recipes.find(
      ({ key, source, version }) =>
        key === recipeKey && source.origin === sourceOrigin && version === sourceVersion,
    ),
  )
  return found.includes(undefined) ? null : found.filter((recipe) => recipe !== undefined)
}

/** The saved recipe that a found recipe belongs to. */
function recipeOf(context: Context, { job, note, recipes }: Review, recipe: NoteRecipe) {
  const savedId = findOrigins(context, note.id, recipes).get(recipe)?.recipe_id
  return savedId ?? (job.content.automaticReview ? job.recipeId : null)
}

function isRemoved(context: Context, review: Review, recipe: NoteRecipe): boolean {
  const recipeId = recipeOf(context, review, recipe)
  return recipeId !== null && removalReason(context, review.note, recipeId) !== null
}

function offeredRecipes(context: Context, { note, recipes }: Review) {
  const { rows } = context
  const names = new Set(recipes.map(({ name }) => foldName(name)))
  const linked = new Set(
    rows
      .where(thingLinks, Sql`"item_id" = ? AND "deleted_at" IS NULL`, note.id)
      .map(({ entity_id }) => entity_id),
  )
  return rows
    .where(things, Sql`"kind" = 'recipe' AND "deleted_at" IS NULL`)
    .filter(({ id, name }) => linked.has(id) || names.has(foldName(name)))
    .slice(0, MAX_OFFERED)
    .map(({ id, name }) => ({
      recipeId: id,
      title: name,
      expected: stateOf(context, note, id),
    }))
}

/** A hash of the recipe's state. Choices made for an older state are refused. */
function stateOf({ rows }: Context, { id }: Note, recipeId: ThingId): string {
  const thing = rows.find(things, recipeId)
  const link = rows.find(thingLinks, pairId(id, recipeId))
  const records = liveRecords(recipeRecords(rows, recipeId))
    .filter(({ content }) => content.kind !== 'source_job')
    .map(({ id: record, revision }) => [record, revision])
  const state = [thing?.name, thing?.deleted_at, link?.deleted_at, records]
  return createHash('sha256').update(JSON.stringify(state)).digest('hex')
}
