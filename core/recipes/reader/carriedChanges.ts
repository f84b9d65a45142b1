import { isoNow } from '../../dates/rowTime'
import { newId, type ThingId } from '../../ids/recordId'
import { liveRecordsOf } from '../records/liveRecords'
import { RecipeRuleError } from '../records/recipeRuleError'
import { carriedPersonalChange } from '../service/carriedChange'
import { withCarryAnswer } from '../service/carryAnswers'
import { isOpen } from '../service/carrySummary'
import { CARRY_WORDING } from '../service/carryWording'
import { isSameTarget } from './drafts'
import { loadForChange } from './guardedChange'
import type { LoadedRecipe } from './loadRecipe'
import type { RecipeStore, RecordWrite } from './recipeStore'
import { showVersion } from './versions'

// When a recipe's source is read again, the person's changes are carried over to the new version. With these functions,
// the person decides about changes that didn't fit.

/** Returns the operation's id, or null if there was nothing to mark. */
export async function markCarryOverSeen(
  store: RecipeStore,
  recipeId: ThingId,
): Promise<string | null> {
  const loaded = await loadForChange(store, recipeId)
  const records = carryOversOnto(loaded).flatMap(({ id, revision: expectedRevision, content }) =>
    content.seenAt === null
      ? { id, expectedRevision, content: { ...content, seenAt: isoNow() } }
      : [],
  )
  if (records.length === 0) return null
  return store.writeGuardedRecords({ recipeId, context: loaded.context, records })
}

/** Discards a change that didn't fit, or adds it to the new version on the line `targetId`. */
export async function answerCarryChange(
  store: RecipeStore,
  recipeId: ThingId,
  request: { changeId: string; answer: 'let_go' | 'added'; targetId?: string },
): Promise<string> {
  const { changeId, answer, targetId } = request
  const loaded = await loadForChange(store, recipeId)
  const hasOpenEntry = ({ content }: CarryOverRecord) =>
    content.entries.some((entry) => entry.changeId === changeId && isOpen(entry))
  const carryOvers = carryOversOnto(loaded)
  const carryOver = carryOvers.find(hasOpenEntry)
  if (!carryOver) {
    const isOfOtherVersion = liveRecordsOf(loaded.state.records, 'carry_over').some(hasOpenEntry)
    throw new RecipeRuleError(
      isOfOtherVersion ? CARRY_WORDING.notShown : CARRY_WORDING.alreadyAnswered,
    )
  }
  const at = isoNow()
  // Also marks the version's other carry-overs as seen, unless they still need an answer. If one
  // stayed unseen, the page could say "Your changes were kept" after a change was discarded.
  const answered = carryOvers
    .filter((record) => record.content.seenAt === null || hasOpenEntry(record))
    .map(({ id, revision: expectedRevision, content }) => {
      return { id, expectedRevision, content: withCarryAnswer(content, changeId, { answer, at }) }
    })
  const added = answer === 'added' ? [addedChange(loaded, carryOver, { changeId, targetId })] : []
  const records = [...answered, ...added]
  return store.writeGuardedRecords({ recipeId, context: loaded.context, records })
}

export async function goBackToEarlierReading(
  store: RecipeStore,
  recipeId: ThingId,
  versionId: string,
): Promise<string> {
  const loaded = await loadForChange(store, recipeId)
  return showVersion(store, loaded, {
    recipeId,
    versionId,
    missingMessage: CARRY_WORDING.earlierGone,
  })
}

type CarryOverRecord = ReturnType<typeof carryOversOnto>[number]

function carryOversOnto(loaded: LoadedRecipe) {
  const shownId = loaded.status === 'ready' ? loaded.id : null
  return liveRecordsOf(loaded.state.records, 'carry_over').filter(
    ({ content }) => content.toVersionId === shownId,
  )
}

function addedChange(
  { state, versions }: LoadedRecipe,
  { content: { toVersionId } }: CarryOverRecord,
  { changeId, targetId }: { changeId: string; targetId?: string },
): RecordWrite {
  const changes = liveRecordsOf(state.records, 'personal_change')
  const change = changes.find(({ id }) => id === changeId)
  if (!change) throw new RecipeRuleError(CARRY_WORDING.changeGone)
  const version = versions.find(({ id }) => id === toVersionId)
  if (!version) throw new RecipeRuleError(CARRY_WORDING.notShown)
  const content = carriedPersonalChange(change.content, version, targetId)
  const isTaken = changes.some(
    ({ content: { sourceRevisionId, target } }) =>
      sourceRevisionId === toVersionId && isSameTarget(target, content.target),
  )
  if (isTaken) throw new RecipeRuleError(CARRY_WORDING.lineTaken)
  return { id: newId(), expectedRevision: 0, content }
}
