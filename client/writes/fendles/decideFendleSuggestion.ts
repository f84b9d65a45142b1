import { fendleSuggestions } from '@fendles/core/schema/suggestionTables'
import type { SuggestionStatus } from '@fendles/core/wire/payloads/decisionPayloads'
import type { WriteContext } from '../runWrite'

/** If the suggestion is accepted, the server creates the fendle and files the note there. */
export async function decideFendleSuggestion(
  ctx: WriteContext,
  suggestionId: string,
  status: SuggestionStatus,
): Promise<void> {
  await ctx.update(fendleSuggestions, suggestionId, { status, updated_at: ctx.now })
  const payload = { status }
  await ctx.queue({ entity: 'suggestion_decision', entityId: suggestionId, op: 'upsert', payload })
}
