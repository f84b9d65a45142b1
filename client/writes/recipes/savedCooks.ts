import { derivedId } from '@fendles/core/ids/derivedId'
import type { ThingId } from '@fendles/core/ids/recordId'
import { cookedRecipe } from '@fendles/core/recipes/reader/cookedRecipe'
import type { SeenCook } from '@fendles/core/recipes/reader/recipeStore'
import { finishRecipeCook } from '@fendles/core/recipes/records/cookingSession'
import { RecipeRuleError } from '@fendles/core/recipes/records/recipeRuleError'
import {
  type CookingSession,
  recipeCookingSessionSchema,
  recipeOccurrenceSchema,
} from '@fendles/core/recipes/records/recordContents'
import { Sql } from '@fendles/core/schema/sql'
import type { RecipeRecordPayload } from '@fendles/core/wire/payloads/recipeAction'
import { readOnce } from '../../reads/makeRead'
import { recipeOfRow, recipesRead } from '../../reads/recipes/recipesRead'
import type { WriteContext } from '../runWrite'
import { type RecipeRecordChange, writeRecipeRecord } from './writeRecipeRecord'

// The exported functions return the id of the last operation that they queued.

const CHANGED_BEFORE_UNDO = 'This cook changed. Open it again before undoing.'

/** Finishes a cooking session, and records that the recipe was made. */
export async function finishSavedRecipeCook(
  ctx: WriteContext,
  request: SeenCook & { occurredAt: string; note: string | null },
): Promise<string> {
  const { recipeId, sessionId, sessionRevision, occurredAt, note } = request
  const cook = await openCook(ctx, request, 'This cook changed. Open it again before finishing.')
  const { session, occurrence } = finishRecipeCook(cook, { sessionId, occurredAt, note })
  const id = occurrenceIdOf(sessionId)
  // If the session was finished before and that was undone, this record still exists, marked as
  // deleted.
  const before = await ctx.tx.get<{ revision: number }>(
    Sql`SELECT revision FROM recipe_records WHERE id = ?`,
    [id],
  )
  return writeRecords(ctx, [
    upsertOf(recipeId, { id: sessionId, revision: sessionRevision, content: session }),
    upsertOf(recipeId, { id, revision: before?.revision ?? 0, content: occurrence }),
  ])
}

/** Ends a cooking session without recording that the recipe was made. */
export async function endSavedRecipeCook(
  ctx: WriteContext,
  request: SeenCook & { endedAt: string },
): Promise<string> {
  const { recipeId, sessionId: id, sessionRevision: revision, endedAt } = request
  const cook = await openCook(ctx, request, 'This cook changed. Open it again before ending it.')
  const content = { ...cook, finishedAt: endedAt }
  return writeRecipeRecord(ctx, upsertOf(recipeId, { id, revision, content }))
}

/**
 * Reopens a finished cooking session, and deletes the record that the recipe was made. Throws if
 * the note in that record is no longer `note`.
 */
export async function undoSavedRecipeFinish(
  ctx: WriteContext,
  { note, ...cook }: SeenCook & { note: string | null },
): Promise<string> {
  const { recipeId, sessionId, sessionRevision } = cook
  const session = recipeCookingSessionSchema.parse(
    await readSeen(
      ctx,
      { recipeId, id: sessionId, revision: sessionRevision },
      CHANGED_BEFORE_UNDO,
    ),
  )
  const id = occurrenceIdOf(sessionId)
  const occurrence = await ctx.tx.get<{ revision: number; content: string }>(
    Sql`SELECT revision, content FROM recipe_records WHERE id = ? AND deleted_at IS NULL`,
    [id],
  )
  const content = occurrence && recipeOccurrenceSchema.parse(JSON.parse(occurrence.content))
  if (!content || content.note !== note || session.finishedAt === null) {
    throw new RecipeRuleError(CHANGED_BEFORE_UNDO)
  }
  const reopened = { ...session, finishedAt: null }
  return writeRecords(ctx, [
    upsertOf(recipeId, { id: sessionId, revision: sessionRevision, content: reopened }),
    { ...upsertOf(recipeId, { id, revision: occurrence.revision, content }), op: 'delete' },
  ])
}

/**
 * The id of the record which says that the recipe was made. Derived from the cooking session's id,
 * so that a session finished on two devices counts only once.
 */
function occurrenceIdOf(sessionId: string): string {
  return derivedId(`fendles:time-made:${sessionId}`)
}

async function openCook(
  ctx: WriteContext,
  { recipeId, sessionId, sessionRevision }: SeenCook,
  changedMessage: string,
): Promise<CookingSession> {
  const seen = { recipeId, id: sessionId, revision: sessionRevision }
  const stored = recipeCookingSessionSchema.parse(await readSeen(ctx, seen, changedMessage))
  if (stored.finishedAt !== null) throw new RecipeRuleError('This cook is already finished.')
  const [row] = await readOnce(ctx.tx, recipesRead([recipeId], sessionId))
  // The record of what was made contains the recipe as it is now.
  return (row && cookedRecipe(recipeOfRow(row), sessionId)?.session) ?? stored
}

type SeenRecord = { recipeId: ThingId; id: string; revision: number }

async function readSeen(
  { tx, userId }: WriteContext,
  { recipeId, id, revision }: SeenRecord,
  changedMessage: string,
): Promise<unknown> {
  const record = await tx.get<{ content: string }>(
    Sql`SELECT content FROM recipe_records
    WHERE id = ? AND user_id = ? AND recipe_id = ? AND revision = ? AND deleted_at IS NULL`,
    [id, userId, recipeId, revision],
  )
  if (record) return JSON.parse(record.content)
  throw new RecipeRuleError(changedMessage)
}

function upsertOf(
  recipeId: ThingId,
  record: { id: string; revision: number; content: RecipeRecordPayload['content'] },
): RecipeRecordChange {
  const { id: recordId, revision: expectedRevision, content } = record
  return { recordId, op: 'upsert', payload: { recipeId, expectedRevision, content } }
}

/**
 * Queues a separate operation for each record, so that the server can refuse one and accept the
 * other. If another device has already ended the cooking session, the server refuses to finish it
 * again, but still records that the recipe was made.
 */
async function writeRecords(ctx: WriteContext, changes: RecipeRecordChange[]): Promise<string> {
  let opId = ''
  for (const change of changes) opId = await writeRecipeRecord(ctx, change)
  return opId
}
