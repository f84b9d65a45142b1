import type { ThingId } from '../../ids/recordId'
import type { RecipeContext } from '../../wire/payloads/recipeAction'
import { type OlderRecipe, readOlderRecipe } from '../older/readOlderRecipe'
import { apartVersionIdsOf } from '../records/apartVersionIdsOf'
import { liveRecordsOf, versionsOf } from '../records/liveRecords'
import { type RecipeRead, readRecipe, recipeNeedsReview } from '../records/readRecipe'
import type {
  RecipeIssue,
  RecipeRecord,
  RecipeSelection,
  RecipeVersion,
  SavedChange,
} from '../records/recordContents'
import { savedChangesOf } from '../records/savedChanges'
import type { RecipeRecordState, RecipeStore, StateRecord, StoredRecipe } from './recipeStore'

export type LoadedRecipe = LoadedRecords &
  (Shown | OlderShown | Exclude<RecipeRead, { status: 'ready' }>)

export type ReadyRecipe = LoadedRecords & Shown

type ReadVersion = Extract<RecipeRead, { status: 'ready' }>
type Shown = ReadVersion & { issues: ShownIssue[] }

/** A recipe without versions: either just typed in, or saved before recipes had versions. */
type OlderShown = {
  status: 'legacy'
  recipe: OlderRecipe
  /** Whether the server can create a version of it now. */
  canAdopt: boolean
}

export type LoadedRecords = StoredRecipe & {
  /** Newest first. */
  versions: VersionRecord[]
  /** The changes to all versions, oldest first. */
  personalChanges: SavedChange[]
  selection: RecipeSelection | null
  selectionRow: StateRecord | null
}

export type VersionRecord = { id: string; content: RecipeVersion }

type ShownIssue = RecipeIssue & {
  acknowledgment: { id: string; revision: number } | null
}

export async function loadRecipeReader(
  store: Pick<RecipeStore, 'read'>,
  recipeId: ThingId,
): Promise<LoadedRecipe> {
  return loadedRecipe(await store.read(recipeId))
}

export function loadedRecipe(stored: StoredRecipe): LoadedRecipe {
  const loaded = recordsOf(stored)
  const { recipeId, context, state, versions, personalChanges, selection } = loaded

  if (versions.length === 0 && !selection) {
    const recipe = readOlderRecipe({ recipeId, ...context })
    const { unreadable } = recipe
    if (unreadable || recipe.ingredients.length || recipe.steps.length || recipe.yield !== null) {
      return { ...loaded, status: 'legacy', recipe, canAdopt: !unreadable && isSettled(state) }
    }
  }

  const read = readRecipe({
    versions,
    selection,
    personalChanges,
    repairs: liveRecordsOf(state.records, 'recipe_repair').map(({ content }) => content),
    apartVersionIds: apartVersionIdsOf(state.records),
  })
  if (read.status !== 'ready') return { ...loaded, ...read }
  const issues = answeredIssues(read, state)
  return {
    ...loaded,
    ...read,
    recipe: { ...read.recipe, title: titleOf(read.recipe.title, context) },
    issues,
    reviewNeeded: recipeNeedsReview(read.recipe, issues),
  }
}

/** Reads a recipe from its records alone, as if all changes to it were saved. */
export function recipeOfRecords({
  records,
  ...recipe
}: Pick<StoredRecipe, 'recipeId' | 'context'> & {
  records: readonly RecipeRecord[]
}): LoadedRecipe {
  const saved = records.map((record) => ({ ...record, status: 'saved' as const, error: null }))
  return loadedRecipe({ ...recipe, state: { records: saved, conflicts: [], groupConflicts: [] } })
}

function recordsOf(stored: StoredRecipe): LoadedRecords {
  const { records } = stored.state
  const [selectionRow = null] = liveRecordsOf(records, 'selection')
  return {
    ...stored,
    versions: versionsOf(records).map(({ id, content }) => ({ id, content })),
    personalChanges: savedChangesOf(records),
    selection: selectionRow?.content ?? null,
    selectionRow,
  }
}

/** Whether the server has accepted all changes to the recipe. */
export function isSettled(state: RecipeRecordState): boolean {
  return !hasRefusedChanges(state) && state.records.every(({ status }) => status === 'saved')
}

export function hasRefusedChanges({ conflicts, groupConflicts }: RecipeRecordState): boolean {
  return conflicts.length > 0 || groupConflicts.length > 0
}

/** A title set by the person takes precedence over the source's title. */
function titleOf(title: string, { name, nameStatus }: RecipeContext): string {
  return nameStatus === 'corrected' ? name : title
}

/**
 * Adds to each issue whether the person has acknowledged it. If two devices saved an answer to the
 * same issue, both answers are ignored.
 */
function answeredIssues(
  { id: versionId, original }: ReadVersion,
  { records }: RecipeRecordState,
): ShownIssue[] {
  const answers = liveRecordsOf(records, 'issue_acknowledgment').filter(
    ({ content }) => content.sourceRevisionId === versionId,
  )
  return original.issues.map((issue) => {
    const [answer, another] = answers.filter(
      ({ content }) => content.field === issue.field && content.reason === issue.reason,
    )
    if (!answer || another) return { ...issue, acknowledgment: null }
    const { id, revision, content } = answer
    return { ...issue, acknowledged: content.acknowledged, acknowledgment: { id, revision } }
  })
}
