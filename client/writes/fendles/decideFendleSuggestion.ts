import { fendleSuggestions } from '@fendles/core/schema/suggestionTables'
import type { SuggestionStatus } from '@fendles/core/wire/payloads/decisionPayloads'
import type { WriteContext } from '../runWrite'

/** On "accepted", the server creates the fendle and files the suggestion's note there. */
export async function decideFendleSuggestion(
  ctx: WriteContext,
  suggestionId: string,
  status: SuggestionStatus,
): Promise<void> {
  await ctx.update(fendleSuggestions, suggestionId, { status, updated_at: ctx.now })
  const payload = { status }
  await ctx.queue({ entity: 'suggestion_decision', entityId: suggestionId, op: 'upsert', payload })
}
