import { keep_offers } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import type { WriteContext } from '../runWrite'
import { NotePageRuleError } from './notePageRuleError'

// A keep offer: the server has found text in a note's source, and offers to add it to the note.

/** Fails if the offer was already accepted, possibly on another device, or no longer exists. */
export async function acceptKeepOffer(ctx: WriteContext, offerId: string): Promise<void> {
  const isOpen = Sql`SELECT 1 FROM keep_offers
    WHERE id = ? AND deleted_at IS NULL AND status IN ('ready', 'dismissed')`
  if (!(await ctx.tx.get(isOpen, [offerId]))) {
    throw new NotePageRuleError('This offer is no longer open.')
  }
  await decide(ctx, offerId, 'accepted')
}

export function reopenKeepOffer(ctx: WriteContext, offerId: string): Promise<void> {
  return decide(ctx, offerId, 'ready')
}

export function dismissKeepOffer(ctx: WriteContext, offerId: string): Promise<void> {
  return decide(ctx, offerId, 'dismissed')
}

export type KeepOfferMark = { offerId: string; mark: 'hint_shown' | 'seen'; via?: string }

/** Each mark is set and sent only once. */
export async function markKeepOffer(
  ctx: WriteContext,
  { offerId, mark, via }: KeepOfferMark,
): Promise<void> {
  const column = mark === 'seen' ? Sql`seen_at` : Sql`hint_shown_at`
  const isUnmarked = Sql`SELECT 1 FROM keep_offers
    WHERE id = ? AND deleted_at IS NULL AND ${column} IS NULL`
  if (!(await ctx.tx.get(isUnmarked, [offerId]))) return
  await ctx.update(keep_offers, offerId, { [column]: ctx.now, updated_at: ctx.now })
  const payload = { mark, via }
  await ctx.queue({ entity: 'keep_offer_mark', entityId: offerId, op: 'upsert', payload })
}

async function decide(
  ctx: WriteContext,
  offerId: string,
  status: 'ready' | 'accepted' | 'dismissed',
): Promise<void> {
  await ctx.update(keep_offers, offerId, { status })
  const payload = { status }
  await ctx.queue({ entity: 'keep_offer_decision', entityId: offerId, op: 'upsert', payload })
}
