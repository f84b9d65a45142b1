import type { NoteId, ThingId } from '../../ids/recordId'
import type { AdoptionAnswer } from '../../wire/recipes'
import { firstVersionOf } from '../older/firstVersion'
import { RecipeRuleError } from '../records/recipeRuleError'
import type { RecipeNetwork } from '../service/recipeNetwork'
import { loadForChange } from './guardedChange'
import type { RecipeStore } from './recipeStore'

// Older recipes have no versions. Before they can be cooked or changed, a first version is created.

const UNREADABLE = 'Review the older recipe fields before saving a version.'

/** Creates the first version on this device, for when there is no network. */
export async function prepareOlder(
  store: RecipeStore,
  recipeId: ThingId,
  noteId: NoteId,
): Promise<void> {
  const { context, versions, selection } = await loadForChange(store, recipeId)
  const [version] = versions
  if (version && selection) return
  if (version) throw new RecipeRuleError('Review the saved recipe before continuing.')
  const first = firstVersionOf({ recipeId, ...context })
  if (!first) throw new RecipeRuleError(UNREADABLE)
  await store.writeFirstVersion({ recipeId, noteId, context, ...first })
}

/** Asks the server to create the first version, which then arrives with the next sync. */
export async function adoptOlder(
  store: RecipeStore,
  recipeId: ThingId,
  network: Pick<RecipeNetwork, 'adoptOlder'>,
): Promise<AdoptionAnswer> {
  const { context: expected } = await loadForChange(store, recipeId)
  if (!firstVersionOf({ recipeId, ...expected })) throw new RecipeRuleError(UNREADABLE)
  return network.adoptOlder(recipeId, { expected })
}
