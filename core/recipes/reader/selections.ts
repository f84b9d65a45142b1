import { newId } from '../../ids/recordId'
import type { RecipeSelection, SavedChange } from '../records/recordContents'
import { withSavedChanges } from '../records/savedChanges'
import type { LoadedRecords, VersionRecord } from './loadRecipe'
import type { RecordWrite, StateRecord } from './recipeStore'

/** The write for a recipe's selection: the version to show, and how much to cook and to eat. */
export function selectionWrite(row: StateRecord | null, selection: RecipeSelection): RecordWrite {
  const content = { ...row?.content, ...selection }
  return { id: row?.id ?? newId(), expectedRevision: row?.revision ?? 0, content }
}

export function servingsOf(
  { id, content }: VersionRecord,
  personalChanges: readonly SavedChange[],
): number | null {
  const ofVersion = personalChanges.filter((change) => change.content.sourceRevisionId === id)
  return withSavedChanges(content, ofVersion).yield
}

/** The weight of the finished dish no longer applies after the recipe has changed. */
export function forgetFinishedWeight({ selection, selectionRow }: LoadedRecords): RecordWrite[] {
  if (!selection?.finishedWeight) return []
  return [selectionWrite(selectionRow, { ...selection, finishedWeight: null })]
}
