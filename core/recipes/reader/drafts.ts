import { z } from 'zod'
import { newId, type ThingId } from '../../ids/recordId'
import { isSameValue } from '../../values/isSameValue'
import { parsedJson } from '../../values/parsedJson'
import { RecipeRuleError } from '../records/recipeRuleError'
import { wholeBatch } from '../records/recipeServings'
import {
  type ChangeTarget,
  type PersonalChange,
  recipePersonalChangeSchema,
} from '../records/recordContents'
import { carriedPersonalChange } from '../service/carriedChange'
import { expectUnchanged, loadForChange } from './guardedChange'
import { loadRecipeReader, type ReadyRecipe } from './loadRecipe'
import type { RecipeStore, RecordWrite } from './recipeStore'
import { forgetFinishedWeight, selectionWrite, servingsOf } from './selections'

const draftChangeSchema = z.object({
  id: z.string().min(1),
  op: z.enum(['upsert', 'delete']),
  expectedRevision: z.int().nonnegative(),
  content: recipePersonalChangeSchema,
})

const draftSchema = z.object({
  sourceRevisionId: z.string().min(1),
  changes: z.array(draftChangeSchema),
})

export type DraftChange = z.infer<typeof draftChangeSchema>

/** An edit that couldn't be saved yet. Stored on this device only. */
export type RecipeDraft = z.infer<typeof draftSchema>

/** Rejects drafts that were already sent. Earlier versions of the app kept those. */
const storedDraftSchema = draftSchema.extend({ submittedOperationId: z.undefined().optional() })

export async function draft(store: RecipeStore, recipeId: ThingId): Promise<RecipeDraft | null> {
  const stored = parsedJson(await store.getLocal(['draft', recipeId]))
  const kept = storedDraftSchema.safeParse(stored).data
  if (!kept) return null
  const loaded = await loadRecipeReader(store, recipeId)
  return loaded.status === 'ready' ? rebaseDraft(loaded, kept) : kept
}

export function cancelDraft(store: RecipeStore, recipeId: ThingId): Promise<void> {
  return store.setLocal(['draft', recipeId], null)
}

/** Saves the changes. If that fails, the draft stays on this device; otherwise the same write deletes it. */
export async function commitDraft(
  store: RecipeStore,
  recipeId: ThingId,
  changed: RecipeDraft,
): Promise<void> {
  const key = ['draft', recipeId] as const
  await store.setLocal(key, JSON.stringify(draftSchema.parse(changed)))
  const loaded = await loadForChange(store, recipeId)
  expectUnchanged(loaded.status === 'ready', 'The selected recipe changed. Open it again.')
  const { changes } = rebaseDraft(loaded, changed)
  if (changes.length === 0) return cancelDraft(store, recipeId)
  const records = [...selectionAfterEdit(loaded, changes), ...changes]
  await store.writeGuardedRecords({ recipeId, context: loaded.context, records, endsLocal: key })
}

/** The text in a recipe's open edit form, in the form's own format. Kept in case the app closes before it is saved. */
export function readFormChanges(store: RecipeStore, recipeId: ThingId): Promise<string | null> {
  return store.getLocal(['typed-edit', recipeId])
}

export function saveFormChanges(
  store: RecipeStore,
  recipeId: ThingId,
  typed: string | null,
): Promise<void> {
  return store.setLocal(['typed-edit', recipeId], typed)
}

/** Adapts a draft to the current recipe, which may have changed since the person started editing. */
function rebaseDraft(recipe: ReadyRecipe, { sourceRevisionId, changes }: RecipeDraft): RecipeDraft {
  const isSameVersion = recipe.id === sourceRevisionId
  const rebased = changes.flatMap((change) => {
    const content = isSameVersion ? change.content : moveToVersion(recipe, change.content)
    return content ? (rebaseChange(recipe, { ...change, content }) ?? []) : []
  })
  const byId = new Map(rebased.map((change) => [change.id, change]))
  return { sourceRevisionId: recipe.id, changes: [...byId.values()] }
}

/**
 * If the person has already changed the same part of the recipe, replaces that change instead of
 * adding another. Returns null if the person wanted to undo a change that no longer exists.
 */
function rebaseChange(recipe: ReadyRecipe, change: DraftChange): DraftChange | null {
  const ofTarget = recipe.personalChanges.filter(
    ({ content }) =>
      content.kind === 'personal_change' &&
      content.sourceRevisionId === recipe.id &&
      isSameTarget(content.target, change.content.target),
  )
  const saved = ofTarget.find(({ id }) => id === change.id) ?? ofTarget.at(-1)
  if (saved) return { ...change, id: saved.id, expectedRevision: saved.revision }
  if (change.op === 'delete') return null
  // The id may belong to a deleted record.
  const isTaken = recipe.context.records.some(({ id }) => id === change.id)
  return { ...change, id: isTaken ? newId() : change.id, expectedRevision: 0 }
}

/** Adapts a change to the current version. Null if it deletes a line that is already gone. */
function moveToVersion(
  { id, original }: ReadyRecipe,
  change: PersonalChange,
): PersonalChange | null {
  try {
    return carriedPersonalChange(change, { id, content: original })
  } catch (error) {
    if (error instanceof RecipeRuleError) return null
    throw error
  }
}

/**
 * Selects the default amounts to cook and eat if the person changed the servings or there is no
 * selection yet. Otherwise only removes the weight of the finished dish, which no longer applies.
 */
function selectionAfterEdit(loaded: ReadyRecipe, changes: readonly DraftChange[]): RecordWrite[] {
  const { id, original, personalChanges, selection, selectionRow } = loaded
  const changesServings = changes.some(({ content }) => content.target.type === 'yield')
  if (selection && !changesServings) return forgetFinishedWeight(loaded)
  const edited = new Set(changes.map((change) => change.id))
  const after = [
    ...personalChanges.filter((saved) => !edited.has(saved.id)),
    ...changes.flatMap(({ op, id, expectedRevision: revision, content }) =>
      op === 'upsert' ? { id, revision, content } : [],
    ),
  ]
  const whole = wholeBatch(id, servingsOf({ id, content: original }, after))
  return isSameValue(selection, whole) ? [] : [selectionWrite(selectionRow, whole)]
}

export function isSameTarget(one: ChangeTarget, other: ChangeTarget): boolean {
  const idOf = (target: ChangeTarget) => ('id' in target ? target.id : null)
  return one.type === other.type && idOf(one) === idOf(other)
}
