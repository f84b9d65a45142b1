import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { type NoteAccessSummary, noteAccessSummarySchema } from '@fendles/core/wire/noteAccess'
import { z } from 'zod'
import { readDeviceState, writeClientState } from '../database/clientState'
import type { LibraryReader } from '../database/port'
import type { WriteContext } from '../writes/runWrite'
import { type KeptReason, keepUnsendableText } from './keptText'
import type { AccessEnd } from './noteTextStatus'

const storedAccessSchema = z.object({
  state: z.enum(['granted', 'revoked']),
  /** Rises with every change of who may do what, so that an older answer can't undo a newer one. */
  revision: z.int().nonnegative(),
  access: noteAccessSummarySchema.nullable(),
})

/** What the person may do with a note that others shared, as the server last said. */
export type StoredNoteAccess = z.infer<typeof storedAccessSchema>

const nameOf = (userId: AccountId, noteId: NoteId) => `note-text-access:${userId}:${noteId}`

/** Null when the server has yet to be asked. */
export async function readNoteAccess(
  db: LibraryReader,
  userId: AccountId,
  noteId: NoteId,
): Promise<StoredNoteAccess | null> {
  const text = await readDeviceState(db, nameOf(userId, noteId))
  try {
    return storedAccessSchema.parse(JSON.parse(text ?? 'null'))
  } catch {
    return null
  }
}

export function grantedAccess(access: NoteAccessSummary): StoredNoteAccess {
  return { state: 'granted', revision: access.accessRevision, access }
}

/** The same access, but ended. */
export function endedAccess(access: StoredNoteAccess | null): StoredNoteAccess {
  return { revision: 0, access: null, ...access, state: 'revoked' }
}

/**
 * Takes in what the server said, and gives what holds now. Words that were typed under an access
 * that ended are kept on this device and never sent.
 */
export async function saveNoteAccess(
  ctx: WriteContext,
  noteId: NoteId,
  next: StoredNoteAccess,
): Promise<StoredNoteAccess> {
  const stored = await readNoteAccess(ctx.tx, ctx.userId, noteId)
  if (stored && isNewer(stored, next)) return stored
  await writeClientState(ctx.tx, nameOf(ctx.userId, noteId), JSON.stringify(next))
  if (!mayStillSend(stored, next)) {
    await keepUnsendableText(ctx, noteId, reasonFor(stored, next))
  }
  return next
}

/** Null when the person may write in the note. */
export function accessEndOf(stored: StoredNoteAccess | null): AccessEnd | null {
  if (stored?.state === 'revoked') return 'removed'
  if (!stored?.access) return 'unknown'
  const { role, capabilities, paused } = stored.access
  if (paused) return 'paused'
  return role === 'reader' || !capabilities.editText ? 'reader' : null
}

/** An access that ended comes back only with a newer revision. */
function isNewer(stored: StoredNoteAccess, next: StoredNoteAccess): boolean {
  if (stored.revision !== next.revision) return stored.revision > next.revision
  return stored.state === 'revoked' && next.state === 'granted'
}

function mayStillSend(typedUnder: StoredNoteAccess | null, now: StoredNoteAccess): boolean {
  if (now.state === 'granted' && now.access?.role === 'owner') return true
  const mayWrite = accessEndOf(now) === null && accessEndOf(typedUnder) === null
  return mayWrite && isSameGrant(typedUnder, now)
}

function isSameGrant(one: StoredNoteAccess | null, other: StoredNoteAccess): boolean {
  const grants = [one, other].map((stored) => [...new Set(stored?.access?.grantIds)].sort())
  if (grants.some((ids) => ids.length === 0)) return one?.revision === other.revision
  return JSON.stringify(grants[0]) === JSON.stringify(grants[1])
}

function reasonFor(before: StoredNoteAccess | null, now: StoredNoteAccess): KeptReason {
  const end = accessEndOf(now)
  if (end === 'reader') return 'read_only'
  return end === 'paused' && isSameGrant(before, now) ? 'sharing_paused' : 'access_revoked'
}
