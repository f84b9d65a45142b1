import { newId } from '../../ids/recordId'
import { loadedRecipe, type ReadyRecipe } from '../reader/loadRecipe'
import type { StateRecord } from '../reader/recipeStore'
import type { RecipeRecordContent, RecipeVersion } from '../records/recordContents'
import { testRecord, testVersion } from '../records/testRecords'

export function testRecipe(
  version: Partial<RecipeVersion>,
  records: readonly StateRecord[] = [],
): ReadyRecipe {
  const content = testVersion(version)
  const all = [savedRecord('version', content), ...records]
  const context = { name: content.title, nameStatus: 'auto' as const, attributes: {}, records: [] }
  const state = { records: all, conflicts: [], groupConflicts: [] }
  const loaded = loadedRecipe({ recipeId: newId(), context, state })
  if (loaded.status !== 'ready') throw new Error(`The recipe is ${loaded.status}.`)
  return loaded
}

export function savedRecord(id: string, content: RecipeRecordContent): StateRecord {
  return { ...testRecord(id, content), status: 'saved', error: null }
}
