import { Sql } from '@fendles/core/schema/sql'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
import type { SuggestionStatus } from '@fendles/core/wire/payloads/decisionPayloads'
import type { LibraryReader } from '../../database/port'
import type { WriteContext } from '../runWrite'
import { NotePageRuleError } from './notePageRuleError'

export class MergeGoneError extends NotePageRuleError {
  override name = 'MergeGoneError'

  constructor() {
    super('These notes are no longer proposed for merging.')
  }
}

const DO_BOTH_EXIST_SQL = Sql`(SELECT count(*) FROM items
  WHERE id IN (primary_item_id, candidate_item_id) AND deleted_at IS NULL) = 2`

/**
 * Whether one of the suggestion's two notes no longer exists. For example, if the notes A, B and C
 * are equal, the suggestion to merge B and C is done once both have been merged into A.
 */
export async function isMergeDone(db: LibraryReader, mergeId: string): Promise<boolean> {
  const done = Sql`SELECT 1 FROM merge_suggestions WHERE id = ? AND NOT ${DO_BOTH_EXIST_SQL}`
  return (await db.get(done, [mergeId])) !== null
}

/** Only sends the decision. The server merges the notes' text, tasks and files. */
export async function acceptMerge(ctx: WriteContext, mergeId: string): Promise<void> {
  const isOpen = Sql`SELECT 1 FROM merge_suggestions
    WHERE id = ? AND status = 'pending' AND deleted_at IS NULL AND ${DO_BOTH_EXIST_SQL}`
  if (!(await ctx.tx.get(isOpen, [mergeId]))) throw new MergeGoneError()
  await decide(ctx, mergeId, 'accepted')
}

/** Also brings back a dismissed suggestion. */
export function undoMerge(ctx: WriteContext, mergeId: string): Promise<void> {
  return decide(ctx, mergeId, 'pending')
}

export function dismissMerge(ctx: WriteContext, mergeId: string): Promise<void> {
  return decide(ctx, mergeId, 'dismissed')
}

async function decide(ctx: WriteContext, mergeId: string, status: SuggestionStatus): Promise<void> {
  await ctx.update(merge_suggestions, mergeId, { status, updated_at: ctx.now })
  const payload = { status }
  await ctx.queue({ entity: 'merge_decision', entityId: mergeId, op: 'upsert', payload })
}
