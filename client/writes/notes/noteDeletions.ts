import type { NoteId } from '@fendles/core/ids/recordId'
import { delete_suggestions } from '@fendles/core/schema/suggestionTables'
import type { SuggestionStatus } from '@fendles/core/wire/payloads/decisionPayloads'
import type { WriteContext } from '../runWrite'
import { deleteNotes, restoreNotes } from './deleteNotes'

/** The server proposes to delete a note. */
type ProposedDeletion = { suggestionId: string; noteId: NoteId }

export async function acceptDeletion(
  ctx: WriteContext,
  { suggestionId, noteId }: ProposedDeletion,
): Promise<void> {
  await deleteNotes(ctx, [noteId])
  await decideDeletion(ctx, suggestionId, 'accepted')
}

/** Brings the note back, and lets the proposal stand. */
export async function undoDeletion(
  ctx: WriteContext,
  { suggestionId, noteId }: ProposedDeletion,
): Promise<void> {
  await restoreNotes(ctx, [noteId])
  await decideDeletion(ctx, suggestionId, 'pending')
}

export async function decideDeletion(
  ctx: WriteContext,
  suggestionId: string,
  status: SuggestionStatus,
): Promise<void> {
  await ctx.update(delete_suggestions, suggestionId, { status, updated_at: ctx.now })
  const payload = { status }
  await ctx.queue({ entity: 'delete_decision', entityId: suggestionId, op: 'upsert', payload })
}
