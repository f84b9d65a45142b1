import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { delete_suggestions } from '@fendles/core/schema/suggestionTables'
import type { SuggestionStatus } from '@fendles/core/wire/payloads/decisionPayloads'
import { IS_NOTE_EMPTY_SQL } from '../../reads/notes/suggestions'
import type { WriteContext } from '../runWrite'
import { deleteNotes, restoreNotes } from './deleteNotes'
import { ChangedSinceError } from './notePageRuleError'

/** The server's suggestion to delete a note. */
type ProposedDeletion = { suggestionId: string; noteId: NoteId }

export async function acceptDeletion(
  ctx: WriteContext,
  { suggestionId, noteId }: ProposedDeletion,
): Promise<void> {
  const isNoLongerEmpty = await ctx.tx.get(
    Sql`SELECT 1 FROM delete_suggestions proposed JOIN items note ON note.id = proposed.item_id
    WHERE proposed.id = ? AND proposed.reason = 'low_value' AND NOT (${IS_NOTE_EMPTY_SQL})`,
    [suggestionId],
  )
  if (isNoLongerEmpty) throw new ChangedSinceError()
  await deleteNotes(ctx, [noteId])
  await decideDeletion(ctx, suggestionId, 'accepted')
}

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
