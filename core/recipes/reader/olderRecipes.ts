import type { NoteId, ThingId } from '../../ids/recordId'
import type { AdoptionAnswer } from '../../wire/recipes'
import { firstVersionOf } from '../older/firstVersion'
import { RecipeRuleError } from '../records/recipeRuleError'
import type { RecipeNetwork } from '../service/recipeNetwork'
import { loadToChange } from './guardedChange'
import type { RecipeStore } from './recipeStore'

// A recipe from before there were versions needs one before it can be cooked or changed.

const UNREADABLE = 'Review the older recipe fields before saving a version.'

type Prepared =
  | { status: 'prepared'; sourceRevisionId: string; operationId: string }
  | { status: 'already_available'; sourceRevisionId: string }

/** Makes the first version here, for a device without a network. */
export async function prepareOlder(
  store: RecipeStore,
  recipeId: ThingId,
  noteId: NoteId,
): Promise<Prepared> {
  const { context, versions, selection } = await loadToChange(store, recipeId)
  const [version] = versions
  if (version && selection) {
    return { status: 'already_available', sourceRevisionId: version.id }
  }
  if (version) throw new RecipeRuleError('Review the saved recipe before continuing.')
  const first = firstVersionOf({ recipeId, ...context })
  if (!first) throw new RecipeRuleError(UNREADABLE)
  const operationId = await store.prepareOlder({ recipeId, noteId, context, ...first })
  return { status: 'prepared', sourceRevisionId: first.version.id, operationId }
}

/** Has the server make the first version. `needsSync`: it comes with the next download. */
export async function adoptOlder(
  store: RecipeStore,
  recipeId: ThingId,
  network: Pick<RecipeNetwork, 'adoptOlder'>,
): Promise<AdoptionAnswer & { needsSync?: true }> {
  const { context: expected } = await loadToChange(store, recipeId)
  if (!firstVersionOf({ recipeId, ...expected })) throw new RecipeRuleError(UNREADABLE)
  const answer = await network.adoptOlder(recipeId, { expected })
  const isThere = answer.status === 'adopted' || answer.status === 'already_available'
  return isThere ? { ...answer, needsSync: true } : answer
}
