import type { NoteId, ThingId } from '../../ids/recordId'
import type { AdoptionAnswer } from '../../wire/recipes'
import { firstVersionOf } from '../older/firstVersion'
import { RecipeRuleError } from '../records/recipeRuleError'
import type { RecipeNetwork } from '../service/recipeNetwork'
import { loadForChange } from './guardedChange'
import type { RecipeStore } from './recipeStore'

// Older recipes have no versions. Before they can be cooked or changed, a first version is created.

const UNREADABLE = 'Review the older recipe fields before saving a version.'

type Prepared =
  | { status: 'prepared'; sourceRevisionId: string; operationId: string }
  | { status: 'already_available'; sourceRevisionId: string }

/** Creates the first version on this device, for when there is no network. */
export async function prepareOlder(
  store: RecipeStore,
  recipeId: ThingId,
  noteId: NoteId,
): Promise<Prepared> {
  const { context, versions, selection } = await loadForChange(store, recipeId)
  const [version] = versions
  if (version && selection) {
    return { status: 'already_available', sourceRevisionId: version.id }
  }
  if (version) throw new RecipeRuleError('Review the saved recipe before continuing.')
  const first = firstVersionOf({ recipeId, ...context })
  if (!first) throw new RecipeRuleError(UNREADABLE)
  const operationId = await store.writeFirstVersion({ recipeId, noteId, context, ...first })
  return { status: 'prepared', sourceRevisionId: first.version.id, operationId }
}

/**
 * Asks the server to create the first version. If the answer contains `needsSync`, the version
 * arrives with the next sync.
 */
export async function adoptOlder(
  store: RecipeStore,
  recipeId: ThingId,
  network: Pick<RecipeNetwork, 'adoptOlder'>,
): Promise<AdoptionAnswer & { needsSync?: true }> {
  const { context: expected } = await loadForChange(store, recipeId)
  if (!firstVersionOf({ recipeId, ...expected })) throw new RecipeRuleError(UNREADABLE)
  const answer = await network.adoptOlder(recipeId, { expected })
  const isThere = answer.status === 'adopted' || answer.status === 'already_available'
  return isThere ? { ...answer, needsSync: true } : answer
}
