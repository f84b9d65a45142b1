import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { shared_fendle_suggestions } from '@fendles/core/schema/suggestionTables'
import { WriteContractError } from '@fendles/core/schema/writeContractError'
import type { WriteContext } from '../runWrite'
import { changeFendlesOfNotes } from './fileNotes'
import type { FendleChange } from './setNoteFendles'
import { undoFendleChanges } from './undoFendleMove'

// The server never files a note on other people's fendles by itself, because they could then read
// the note. It only suggests these fendles.

type Suggestion = { noteId: NoteId; fendleId: FendleId }

/** Files the note on the suggested fendle. That also tells the server about the decision. */
export async function acceptAlsoFits(
  ctx: WriteContext,
  suggestion: Suggestion,
): Promise<FendleChange[]> {
  const { noteId, fendleId } = suggestion
  const id = await suggestionId(ctx, suggestion)
  const choice = { noteIds: [noteId], added: [fendleId], removed: [] }
  const changes = await changeFendlesOfNotes(ctx, choice)
  if (changes.length > 0) await ctx.update(shared_fendle_suggestions, id, { taken_at: ctx.now })
  return changes
}

/** Returns false if the move couldn't be undone, for example because the note has been moved again since. */
export async function undoAlsoFits(
  ctx: WriteContext,
  { changes, ...suggestion }: Suggestion & { changes: readonly FendleChange[] },
): Promise<boolean> {
  const undone = await undoFendleChanges(ctx, changes)
  if (undone.length < changes.length) return false
  const id = await suggestionId(ctx, suggestion)
  await ctx.update(shared_fendle_suggestions, id, { taken_at: null })
  await decide(ctx, suggestion, 'reset')
  return true
}

export async function dismissAlsoFits(ctx: WriteContext, suggestion: Suggestion): Promise<void> {
  const id = await suggestionId(ctx, suggestion)
  await ctx.update(shared_fendle_suggestions, id, { dismissed_at: ctx.now })
  await decide(ctx, suggestion, 'dismissed')
}

async function suggestionId({ tx }: WriteContext, { noteId, fendleId }: Suggestion) {
  const id = pairId(noteId, fendleId)
  if (await tx.get(Sql`SELECT 1 FROM shared_fendle_suggestions WHERE id = ?`, [id])) return id
  throw new WriteContractError(`Nobody suggested the fendle ${fendleId} for the note ${noteId}.`)
}

async function decide(
  ctx: WriteContext,
  { noteId, fendleId }: Suggestion,
  decision: 'dismissed' | 'reset',
): Promise<void> {
  await ctx.queue({
    entity: 'fendle_suggestion_decision',
    entityId: noteId,
    op: 'upsert',
    payload: { categoryId: fendleId, decision },
  })
}
