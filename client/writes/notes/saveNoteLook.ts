import { laterRowTime } from '@fendles/core/dates/rowTime'
import type { NoteId } from '@fendles/core/ids/recordId'
import { note_looks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { WriteContractError } from '@fendles/core/schema/writeContractError'
import { base64OfBytes, bytesOfBase64 } from '@fendles/core/values/base64'
import * as Y from 'yjs'
import { MAIN_OPS_SQL } from '../../schema/uploadQueue'
import type { WriteContext } from '../runWrite'
import { withdrawOps } from '../withdrawOps'

/**
 * Saves a note's document as the person last saw it, in order to show later what others have changed. Does nothing if
 * the person had already seen all of it, or no longer has access.
 */
export async function saveNoteLook(
  ctx: WriteContext,
  { noteId, state }: { noteId: NoteId; state: Uint8Array },
): Promise<void> {
  if (!(await ctx.tx.get(HAS_ACCESS_SQL, [noteId]))) return
  const stored = await ctx.tx.get<{ state: string; lookedAt: string }>(
    Sql`SELECT state, looked_at AS lookedAt FROM note_looks WHERE id = ?`,
    [noteId],
  )
  const merged = mergeLooks(stored && bytesOfBase64(stored.state), state)
  if (merged === null) return

  const lookedAt = laterRowTime(ctx.now, stored?.lookedAt)
  await withdrawEarlierLooks(ctx, noteId)
  const look = { state: base64OfBytes(merged), lookedAt }
  await ctx.upsert(note_looks, {
    id: noteId,
    user_id: ctx.userId,
    note_id: noteId,
    state: look.state,
    looked_at: lookedAt,
    updated_at: lookedAt,
  })
  const op = { entity: 'note_look', entityId: noteId, op: 'upsert', payload: look } as const
  await ctx.queue(op, { clientUpdatedAt: lookedAt })
}

const HAS_ACCESS_SQL = Sql`SELECT 1 FROM items WHERE id = ?1
  UNION ALL SELECT 1 FROM shared_note_access WHERE id = ?1`

function mergeLooks(earlier: Uint8Array | null, state: Uint8Array): Uint8Array | null {
  const document = new Y.Doc()
  let hasNews = earlier === null
  try {
    if (earlier) Y.applyUpdate(document, earlier)
    document.on('update', () => {
      hasNews = true
    })
    Y.applyUpdate(document, state)
    return hasNews ? Y.encodeStateAsUpdate(document) : null
  } catch {
    throw new WriteContractError('This look is not a note’s document, so it is not saved.')
  } finally {
    document.destroy()
  }
}

/** Removes unsent earlier looks, because the new look contains all of them. */
async function withdrawEarlierLooks({ tx }: WriteContext, noteId: NoteId): Promise<void> {
  const waiting = await tx.getAll<{ opId: string }>(
    Sql`SELECT op_id AS opId FROM ${MAIN_OPS_SQL} WHERE entity = 'note_look' AND entity_id = ?`,
    [noteId],
  )
  await withdrawOps(
    tx,
    waiting.map(({ opId }) => opId),
  )
}
