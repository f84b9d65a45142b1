import type { ThingId } from '../../ids/recordId'
import type { RecipeContext } from '../../wire/payloads/recipeAction'
import { recipeContextsEqualApartFromAutomatic } from '../records/recipeContext'
import { withValidFinishedWeight } from '../records/recipeCookingVersion'
import { RecipeRuleError } from '../records/recipeRuleError'
import { expectBatchOf, wholeBatch } from '../records/recipeServings'
import { type RecipeSelection, recipeSelectionSchema } from '../records/recordContents'
import { expectSeen, expectUnchanged, loadForChange, type SeenVersion } from './guardedChange'
import type { LoadedRecords } from './loadRecipe'
import type { RecipeStore } from './recipeStore'
import { selectionWrite, servingsOf } from './selections'

type VersionComparison = Pick<LoadedRecords, 'context' | 'versions' | 'personalChanges'> & {
  selectedId: string | null
}

export async function compareVersions(
  store: RecipeStore,
  recipeId: ThingId,
): Promise<VersionComparison> {
  const loaded = await loadForChange(store, recipeId)
  const { context, versions, personalChanges } = loaded
  const selectedId = loaded.status === 'ready' ? loaded.id : null
  return { context, versions, personalChanges, selectedId }
}

/** Also resets the servings to what the version makes. Returns the operation's id. */
export async function selectVersion(
  store: RecipeStore,
  recipeId: ThingId,
  { expected, sourceRevisionId }: { expected: RecipeContext; sourceRevisionId: string },
): Promise<string> {
  const loaded = await loadForChange(store, recipeId)
  const isAsSeen = recipeContextsEqualApartFromAutomatic(expected, loaded.context)
  expectUnchanged(isAsSeen, 'The recipe changed. Compare the versions again.')
  const missingMessage = 'That recipe version is unavailable. Compare the versions again.'
  return showVersion(store, loaded, { recipeId, versionId: sourceRevisionId, missingMessage })
}

export function showVersion(
  store: RecipeStore,
  { context, versions, personalChanges, selectionRow }: LoadedRecords,
  {
    recipeId,
    versionId,
    missingMessage,
  }: { recipeId: ThingId; versionId: string; missingMessage: string },
): Promise<string> {
  const version = versions.find(({ id }) => id === versionId)
  if (!version) throw new RecipeRuleError(missingMessage)
  const selection = wholeBatch(versionId, servingsOf(version, personalChanges))
  const records = [selectionWrite(selectionRow, selection)]
  return store.writeGuardedRecords({ recipeId, context, records })
}

/** Changes how much of the recipe is cooked and eaten. */
export async function updateSelection(
  store: RecipeStore,
  recipeId: ThingId,
  update: SeenVersion & {
    selection: RecipeSelection
    /** The selection that the person saw. Null if there was none. */
    expectedSelection: { id: string; revision: number } | null
  },
): Promise<string> {
  const { personalChanges, expectedSelection: expected } = update
  const given = recipeSelectionSchema.parse(update.selection)
  const loaded = await loadForChange(store, recipeId)
  expectSeen(loaded, given.sourceRevisionId, update)
  const { context, selectionRow } = loaded
  const isAsSeen =
    selectionRow?.id === expected?.id && selectionRow?.revision === expected?.revision
  expectUnchanged(isAsSeen, 'The selected batch or portion changed. Open it again.')

  const selection = withValidFinishedWeight(given, personalChanges)
  expectBatchOf(selection, loaded.recipe.yield)
  if (!portionFits(selection)) {
    throw new RecipeRuleError('The portion is larger than the available batch.')
  }
  const records = [selectionWrite(selectionRow, selection)]
  return store.writeGuardedRecords({ recipeId, context, records })
}

function portionFits({ portion, cookingServings, finishedWeight }: RecipeSelection): boolean {
  switch (portion?.kind) {
    case 'servings':
      return cookingServings !== null && portion.amount <= cookingServings
    case 'grams':
      return finishedWeight === null || portion.amount <= finishedWeight.grams
    default:
      return true
  }
}
