import type { ThingId } from '@fendles/core/ids/recordId'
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
import type { WriteContext } from '../runWrite'
import { type RecipeRecordChange, writeRecipeRecord } from './writeRecipeRecord'

// Each gives the operation's id.

/** Finishes a cook, and records that the recipe was made. */
export async function finishSavedRecipeCook(
  ctx: WriteContext,
  request: SeenCook & { occurredAt: string; note: string | null; occurrenceId: string },
): Promise<string> {
  const { recipeId, sessionId, sessionRevision, occurredAt, note, occurrenceId } = request
  const cook = await openCook(ctx, request, 'finishing')
  const { session, occurrence } = finishRecipeCook(cook, { sessionId, occurredAt, note })
  return writeRecords(ctx, [
    upsertOf(recipeId, { id: sessionId, revision: sessionRevision, content: session }),
    upsertOf(recipeId, { id: occurrenceId, revision: 0, content: occurrence }),
  ])
}

/** Ends a cook in which nothing was made. */
export async function endSavedRecipeCook(
  ctx: WriteContext,
  request: SeenCook & { endedAt: string },
): Promise<string> {
  const { recipeId, sessionId: id, sessionRevision: revision, endedAt } = request
  const cook = await openCook(ctx, request, 'ending it')
  const content = { ...cook, finishedAt: endedAt }
  return writeRecipeRecord(ctx, upsertOf(recipeId, { id, revision, content }))
}

/** Opens a finished cook again: the recipe wasn't made after all. */
export async function undoSavedRecipeFinish(
  ctx: WriteContext,
  request: SeenCook & { occurrenceId: string; occurrenceRevision: number },
): Promise<string> {
  const { recipeId, sessionId, sessionRevision, occurrenceId, occurrenceRevision } = request
  const session = recipeCookingSessionSchema.parse(
    await readSeen(ctx, { recipeId, id: sessionId, revision: sessionRevision }, 'undoing'),
  )
  const occurrence = recipeOccurrenceSchema.parse(
    await readSeen(ctx, { recipeId, id: occurrenceId, revision: occurrenceRevision }, 'undoing'),
  )
  if (session.finishedAt === null || occurrence.sessionId !== sessionId) {
    throw new RecipeRuleError('This occurrence does not belong to the finished cook.')
  }
  const reopened = { ...session, finishedAt: null }
  const made = { id: occurrenceId, revision: occurrenceRevision, content: occurrence }
  return writeRecords(ctx, [
    upsertOf(recipeId, { id: sessionId, revision: sessionRevision, content: reopened }),
    { ...upsertOf(recipeId, made), op: 'delete' },
  ])
}

async function openCook(
  ctx: WriteContext,
  { recipeId, sessionId: id, sessionRevision: revision }: SeenCook,
  doing: string,
): Promise<CookingSession> {
  const stored = await readSeen(ctx, { recipeId, id, revision }, doing)
  const session = recipeCookingSessionSchema.parse(stored)
  if (session.finishedAt === null) return session
  throw new RecipeRuleError('This cook is already finished.')
}

type SeenRecord = { recipeId: ThingId; id: string; revision: number }

/** The content of a record that still is as the person saw it. */
async function readSeen(
  { tx, userId }: WriteContext,
  { recipeId, id, revision }: SeenRecord,
  doing: string,
): Promise<unknown> {
  const record = await tx.get<{ content: string }>(
    Sql`SELECT content FROM recipe_records
    WHERE id = ? AND user_id = ? AND recipe_id = ? AND revision = ? AND deleted_at IS NULL`,
    [id, userId, recipeId, revision],
  )
  if (record) return JSON.parse(record.content)
  throw new RecipeRuleError(`This cook changed. Open it again before ${doing}.`)
}

function upsertOf(
  recipeId: ThingId,
  record: { id: string; revision: number; content: RecipeRecordPayload['content'] },
): RecipeRecordChange {
  const { id: recordId, revision: expectedRevision, content } = record
  return { recordId, op: 'upsert', payload: { recipeId, expectedRevision, content } }
}

/**
 * Each by itself: the server may refuse the cook, because another device went on with it, but never that
 * the recipe was made.
 */
async function writeRecords(ctx: WriteContext, changes: RecipeRecordChange[]): Promise<string> {
  let opId = ''
  for (const change of changes) opId = await writeRecipeRecord(ctx, change)
  return opId
}
