import type { ThingId } from '../../ids/recordId'
import { isSameValue } from '../../values/isSameValue'
import { liveRecordsOf } from '../records/liveRecords'
import { RecipeRuleError } from '../records/recipeRuleError'
import { expectBatchOf } from '../records/recipeServings'
import {
  type Occurrence,
  type RecipeSelection,
  recipeOccurrenceSchema,
} from '../records/recordContents'
import { expectSeen, expectUnchanged, type SeenVersion } from './guardedChange'
import { loadRecipeReader } from './loadRecipe'
import type { RecipeStore } from './recipeStore'

// An `occurrence` is one occasion on which a person made a recipe. It has its own record, so the
// server accepts it even if the recipe has changed in the meantime. Changes return the operation's id.

const CHANGED = 'This cooking entry changed. Open it again.'

/** Calling this again with the same `cook` does nothing. */
export async function recordCook(
  store: RecipeStore,
  recipeId: ThingId,
  cook: SeenVersion & {
    occurrenceId: string
    selection: RecipeSelection
    occurredAt: string
    note: string | null
  },
): Promise<void> {
  const { occurrenceId: id, selection, occurredAt, note } = cook
  const { sourceRevisionId, cookingServings, batchScale } = selection
  const content = recipeOccurrenceSchema.parse({
    kind: 'occurrence',
    sourceRevisionId,
    cookingServings,
    batchScale,
    occurredAt,
    note,
    personalChanges: cook.personalChanges,
    sessionChanges: [],
    sessionId: null,
  })
  const loaded = await loadRecipeReader(store, recipeId)
  const stored = loaded.state.records.find((record) => record.id === id)
  if (stored) {
    const isSame = stored.deletedAt === null && isSameValue(stored.content, content)
    return expectUnchanged(isSame, CHANGED)
  }
  expectSeen(loaded, sourceRevisionId, cook)
  const isSeenBatch = !loaded.selection || isSameValue(loaded.selection, selection)
  expectUnchanged(isSeenBatch, 'The selected batch changed. Open it again.')
  expectBatchOf(selection, loaded.recipe.yield)
  await store.writeRecord(recipeId, { id, expectedRevision: 0, content })
}

export async function changeOccurrence(
  store: RecipeStore,
  recipeId: ThingId,
  { occurrenceId, type }: { occurrenceId: string; type: 'remove' | 'restore' },
): Promise<string> {
  const { state } = await store.read(recipeId)
  const stored = state.records.find(({ id }) => id === occurrenceId)
  if (!stored) throw new RecipeRuleError('This cooking entry is unavailable or needs review.')
  const { id, revision: expectedRevision, deletedAt, content } = stored
  expectUnchanged((deletedAt !== null) === (type === 'restore'), CHANGED)
  return store.writeRecord(recipeId, {
    id,
    expectedRevision,
    op: type === 'remove' ? 'delete' : 'upsert',
    content,
  })
}

export async function updateOccurrence(
  store: RecipeStore,
  recipeId: ThingId,
  change: Pick<Occurrence, 'occurredAt' | 'cookingServings' | 'batchScale' | 'note'> & {
    occurrenceId: string
    expectedRevision: number
  },
): Promise<string> {
  const { occurrenceId, expectedRevision, ...changed } = change
  const { state } = await store.read(recipeId)
  const stored = liveRecordsOf(state.records, 'occurrence').find(({ id }) => id === occurrenceId)
  expectUnchanged(stored?.revision === expectedRevision, CHANGED)
  const content = recipeOccurrenceSchema.parse({ ...stored?.content, ...changed })
  return store.writeRecord(recipeId, { id: occurrenceId, expectedRevision, content })
}
