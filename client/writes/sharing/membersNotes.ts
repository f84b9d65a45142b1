import { type AccountId, type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { MAX_UNDO_OFFER_MS } from '@fendles/core/limits/limits'
import { pairId } from '@fendles/core/schema/pairId'
import { shared_fendle_links } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { WriteContractError } from '@fendles/core/schema/writeContractError'
import type { RESTORE_REFUSALS } from '@fendles/core/sharing/removeNoteWording'
import type { LibraryReader } from '../../database/port'
import { readOnce } from '../../reads/makeRead'
import { peopleById, viewersOfFendlesRead } from '../../reads/sharing/people'
import { refuseIf } from '../fendles/fendleRuleError'
import { fileableFendle, liveFendle } from '../fendles/liveFendles'
import type { WriteContext } from '../runWrite'

/** Moves another person's note to another fendle of the same share. */
export async function moveSharedNote(
  ctx: WriteContext,
  { noteId, from, to }: { noteId: NoteId; from: FendleId; to: FendleId },
): Promise<void> {
  const note = await sharedNote(ctx.tx, noteId)
  refuseIf(note ? null : 'That note is not on this computer yet.')
  refuseIf(note?.fendles.includes(from) ? null : 'That note is not on that fendle.')
  const target = await fileableFendle(ctx.tx, to)
  refuseIf(target ? null : 'That fendle is not on this computer, so nothing can be moved onto it.')
  const [owner, newOwner] = [await ownerOf(ctx, from), await ownerOf(ctx, to)]
  const hasSameOwner = owner !== null && owner === newOwner
  refuseIf(hasSameOwner ? null : 'A note can only be moved to another fendle of the same share.')
  if (!note || from === to) return

  const after = [...new Set([...note.fendles.filter((id) => id !== from), to])]
  await ctx.queue({
    entity: 'correction',
    entityId: noteId,
    op: 'upsert',
    payload: {
      itemId: noteId,
      // For a move, the server doesn't need the note's text.
      itemContent: '',
      field: 'categories',
      oldValue: note.fendles,
      newValue: after,
      expectedCategoryIds: note.fendles,
    },
  })
  await ctx.remove(shared_fendle_links, pairId(noteId, from))
  await saveLink(ctx, { noteId, fendleId: to, ownerId: note.ownerId })
}

/** Lets the owner of a fendle remove a member's note from it. The note still belongs to the member. */
export async function removeMemberNote(
  ctx: WriteContext,
  { noteId, fendleId }: { noteId: NoteId; fendleId: FendleId },
): Promise<void> {
  const note = await sharedNote(ctx.tx, noteId)
  const ownFendle = await liveFendle(ctx.tx, fendleId)
  refuseIf(
    ownFendle
      ? null
      : 'Only the owner of a fendle, or the person who saved a note, can take it off the fendle.',
  )
  refuseIf(note?.fendles.includes(fendleId) ? null : 'That note is not on this fendle.')
  const payload = { categoryId: fendleId }
  await ctx.queue({ entity: 'item_category', entityId: noteId, op: 'delete', payload })
  await ctx.remove(shared_fendle_links, pairId(noteId, fendleId))
}

/** Undoes `removeMemberNote`. Returns the reason if that isn't possible any more, otherwise null. */
export async function restoreMemberNote(
  ctx: WriteContext,
  taken: { noteId: NoteId; fendleId: FendleId; writerId: AccountId; takenAt: number },
): Promise<keyof typeof RESTORE_REFUSALS | null> {
  const { noteId, fendleId, writerId, takenAt } = taken
  if (Date.parse(ctx.now) - takenAt > MAX_UNDO_OFFER_MS) return 'late'
  if (!(await liveFendle(ctx.tx, fendleId))) return 'gone'
  const viewers = peopleById(await readOnce(ctx.tx, viewersOfFendlesRead([fendleId])))
  const writer = viewers.get(fendleId)?.find(({ userId }) => userId === writerId)
  if (!writer) return 'writerGone'
  if (writer.role === 'reader') return 'writerReads'
  const payload = { categoryId: fendleId, assignedBy: 'user' } as const
  await ctx.queue({ entity: 'item_category', entityId: noteId, op: 'upsert', payload })
  await saveLink(ctx, { noteId, fendleId, ownerId: writerId })
  return null
}

type SharedNote = { ownerId: AccountId; fendles: FendleId[] }

async function sharedNote(tx: LibraryReader, noteId: NoteId): Promise<SharedNote | null> {
  if (await tx.get(Sql`SELECT 1 FROM items WHERE id = ?`, [noteId])) {
    throw new WriteContractError(`Note ${noteId} is the person's own: move it with fileNotes.`)
  }
  const note = await tx.get<{ ownerId: AccountId; fendles: string }>(
    Sql`SELECT owner_id AS ownerId, (SELECT json_group_array(fendle_id) FROM (
        SELECT fendle_id FROM shared_fendle_links WHERE item_id = ?1 ORDER BY fendle_id)) AS fendles
    FROM shared_note_copies WHERE id = ?1`,
    [noteId],
  )
  return note && { ...note, fendles: JSON.parse(note.fendles) }
}

async function ownerOf({ tx, userId }: WriteContext, fendleId: FendleId) {
  if (await liveFendle(tx, fendleId)) return userId
  const shared = await tx.get<{ ownerId: string }>(
    Sql`SELECT owner_id AS ownerId FROM shared_fendle_copies WHERE fendle_id = ?`,
    [fendleId],
  )
  return shared && idFrom<AccountId>(shared.ownerId)
}

function saveLink(
  ctx: WriteContext,
  { noteId, fendleId, ownerId }: { noteId: NoteId; fendleId: FendleId; ownerId: AccountId },
): Promise<void> {
  return ctx.upsert(shared_fendle_links, {
    id: pairId(noteId, fendleId),
    item_id: noteId,
    fendle_id: fendleId,
    owner_id: ownerId,
    updated_at: ctx.now,
  })
}
