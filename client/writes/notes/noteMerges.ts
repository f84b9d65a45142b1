import { Sql } from '@fendles/core/schema/sql'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
import type { SuggestionStatus } from '@fendles/core/wire/payloads/decisionPayloads'
import type { WriteContext } from '../runWrite'
import { NotePageRuleError } from './notePageRuleError'

export class MergeGoneError extends NotePageRuleError {
  override name = 'MergeGoneError'

  constructor() {
    super('These notes are no longer proposed for merging.')
  }
}

/** Makes one note of two, as the server proposed. It alone moves their words, tasks and files. */
export async function acceptMerge(ctx: WriteContext, mergeId: string): Promise<void> {
  const isOpen = Sql`SELECT 1 FROM merge_suggestions
    WHERE id = ? AND status = 'pending' AND deleted_at IS NULL`
  if (!(await ctx.tx.get(isOpen, [mergeId]))) throw new MergeGoneError()
  await decide(ctx, mergeId, 'accepted')
}

/** Takes the two apart again, and lets the proposal stand. */
export function undoMerge(ctx: WriteContext, mergeId: string): Promise<void> {
  return decide(ctx, mergeId, 'pending')
}

/** Leaves the two as they are. `undoMerge` has them proposed again. */
export function dismissMerge(ctx: WriteContext, mergeId: string): Promise<void> {
  return decide(ctx, mergeId, 'dismissed')
}

async function decide(ctx: WriteContext, mergeId: string, status: SuggestionStatus): Promise<void> {
  await ctx.update(merge_suggestions, mergeId, { status, updated_at: ctx.now })
  const payload = { status }
  await ctx.queue({ entity: 'merge_decision', entityId: mergeId, op: 'upsert', payload })
}
