import { keep_offers } from '@fendles/core/schema/noteTables'
import { readDeviceState, removeClientState } from '../../database/clientState'
import type { LibraryReader } from '../../database/port'
import { type ChangedWords, changeNoteWords, type NewWords } from '../../note-text/changeNoteWords'
import type { NoteFact } from '../../note-text/noteSession'
import type { WriteContext } from '../runWrite'
import { NoteMissingError } from './requestNoteFiling'

// The server offers to keep found content in a note. The person takes it, and may take it back.

type OfferedWords = NewWords & { offerId: string }

export async function addToNote(ctx: WriteContext, added: OfferedWords): Promise<ChangedWords> {
  const words = await changeLiveNote(ctx, added)
  await acceptKeepOffer(ctx, added.offerId)
  return words
}

/** `content` is the note's text without the words that were added. */
export async function undoAddToNote(ctx: WriteContext, left: OfferedWords): Promise<ChangedWords> {
  const words = await changeLiveNote(ctx, left)
  await reopenKeepOffer(ctx, left.offerId)
  return words
}

export async function acceptKeepOffer(ctx: WriteContext, offerId: string): Promise<void> {
  await decide(ctx, offerId, 'accepted')
  await removeClientState(ctx.tx, addedName(offerId))
}

export function reopenKeepOffer(ctx: WriteContext, offerId: string): Promise<void> {
  return decide(ctx, offerId, 'ready')
}

/**
 * To keep with words that are added in an open note. If the app ends before the offer is accepted,
 * they aren't added twice.
 */
export function offerWordsAdded(offerId: string, noteId: string): NoteFact {
  return { name: addedName(offerId), value: noteId }
}

export async function areOfferWordsAdded(db: LibraryReader, offerId: string): Promise<boolean> {
  return (await readDeviceState(db, addedName(offerId))) !== null
}

const addedName = (offerId: string) => `note-text-offer-added:${offerId}`

async function changeLiveNote(ctx: WriteContext, words: NewWords): Promise<ChangedWords> {
  const sql = 'SELECT 1 FROM items WHERE id = ? AND deleted_at IS NULL'
  if (!(await ctx.tx.get(sql, [words.noteId]))) throw new NoteMissingError()
  return changeNoteWords(ctx, words)
}

async function decide(
  ctx: WriteContext,
  offerId: string,
  status: 'ready' | 'accepted',
): Promise<void> {
  const sql = 'SELECT 1 FROM keep_offers WHERE id = ? AND deleted_at IS NULL'
  if (await ctx.tx.get(sql, [offerId])) await ctx.update(keep_offers, offerId, { status })
  const payload = { status }
  await ctx.queue({ entity: 'keep_offer_decision', entityId: offerId, op: 'upsert', payload })
}
