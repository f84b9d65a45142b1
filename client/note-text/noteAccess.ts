import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { type NoteAccessSummary, noteAccessSummarySchema } from '@fendles/core/wire/noteAccess'
import { z } from 'zod'
import { readLibraryFact, writeLibraryFact } from '../database/libraryFactTable'
import type { LibraryReader } from '../database/port'
import { lostTextName } from '../schema/lostTextName'
import { noteAccessName, noteAccessPrefix } from '../schema/noteAccessName'
import type { WriteContext } from '../writes/runWrite'
import { forgetSharedNote } from './forgetSharedNote'
import { type KeptReason, keepUnsendableText } from './keptText'
import type { ReadOnlyReason } from './noteTextStatus'

const storedAccessSchema = z.object({
  state: z.enum(['granted', 'revoked']),
  /** Increases with each change of access, so that an older response can't undo a newer one. */
  revision: z.int().nonnegative(),
  access: noteAccessSummarySchema.nullable(),
  /**
   * The revision last downloaded to `shared_note_access`. If `revision` is higher, the server has
   * announced a change that isn't downloaded yet.
   */
  rowRevision: z.int().nonnegative().nullable().default(null),
})

/** What the person may do with a shared note, according to the server's last information. */
export type StoredNoteAccess = z.infer<typeof storedAccessSchema>

type AccessRow = {
  noteId: NoteId
  ownerId: AccountId
  role: 'editor' | 'reader'
  revision: number
  grantIds: string
}

const ACCESS_COLUMNS_SQL = Sql`a.id AS noteId, a.owner_id AS ownerId, a.role, a.access_revision AS revision, a.grant_ids AS grantIds`

/**
 * Returns the stored access, or null if this device doesn't know it yet. A newer row in
 * `shared_note_access` only counts once `saveAccessNews` has applied it and set aside text that can
 * no longer be sent.
 */
export async function readNoteAccess(
  db: LibraryReader,
  userId: AccountId,
  noteId: NoteId,
): Promise<StoredNoteAccess | null> {
  const stored = await readStoredAccess(db, userId, noteId)
  if (stored) return stored
  const row = await db.get<AccessRow>(
    Sql`SELECT ${ACCESS_COLUMNS_SQL} FROM shared_note_access a WHERE a.id = ?`,
    [noteId],
  )
  return row && accessOfRow(row)
}

async function readStoredAccess(db: LibraryReader, userId: AccountId, noteId: NoteId) {
  return parseAccess(await readLibraryFact(db, noteAccessName(userId, noteId)))
}

function parseAccess(text: string | null): StoredNoteAccess | null {
  return storedAccessSchema.safeParse(parsedJson(text)).data ?? null
}

export function grantedAccess(access: NoteAccessSummary): StoredNoteAccess {
  return { state: 'granted', revision: access.accessRevision, access, rowRevision: null }
}

function accessOfRow({ noteId, ownerId, role, revision, grantIds }: AccessRow): StoredNoteAccess {
  const mayNot = { manageMembers: false, invite: false }
  const capabilities = { ...mayNot, editText: role === 'editor', leave: true, readSource: true }
  const access = { noteId, ownerId, role, accessRevision: revision, capabilities }
  return grantedAccess({ ...access, grantIds: JSON.parse(grantIds) })
}

export function endedAccess(access: StoredNoteAccess | null): StoredNoteAccess {
  return { revision: 0, access: null, rowRevision: null, ...access, state: 'revoked' }
}

/**
 * Returns the access that applies now, which may be newer than `next`. Unsent text that can no longer be added to the
 * note is kept on this device.
 */
export async function saveNoteAccess(
  ctx: WriteContext,
  noteId: NoteId,
  next: StoredNoteAccess,
): Promise<StoredNoteAccess> {
  const stored = await readStoredAccess(ctx.tx, ctx.userId, noteId)
  if (stored && isNewer(stored, next)) return stored
  await writeAccess(ctx, noteId, { ...next, rowRevision: stored?.rowRevision ?? null })
  const reason = whyKept(stored, next)
  if (reason) {
    const isLost = (await readLibraryFact(ctx.tx, lostTextName(noteId))) !== null
    await keepUnsendableText(ctx, noteId, isLost ? 'server_restored' : reason)
  }
  if (next.state === 'revoked') await forgetSharedNote(ctx, noteId)
  return next
}

/**
 * Why text typed with the access `typedUnder` can no longer be added to the note. Null if it can.
 * If no access is stored yet, stores `typedUnder`, so that later changes are compared with it.
 */
export async function whyNotSent(
  ctx: WriteContext,
  noteId: NoteId,
  typedUnder: StoredNoteAccess,
): Promise<KeptReason | null> {
  const current = await readStoredAccess(ctx.tx, ctx.userId, noteId)
  if (!current) await writeAccess(ctx, noteId, typedUnder)
  return whyKept(typedUnder, current ?? typedUnder)
}

async function writeAccess({ tx, userId }: WriteContext, noteId: NoteId, access: StoredNoteAccess) {
  const row = await tx.get<{ rowRevision: number }>(
    Sql`SELECT access_revision AS rowRevision FROM shared_note_access WHERE id = ?`,
    [noteId],
  )
  await writeLibraryFact(tx, noteAccessName(userId, noteId), JSON.stringify({ ...access, ...row }))
}

type AccessNews = { noteId: NoteId; next: StoredNoteAccess }

/**
 * Finds notes whose row in `shared_note_access` is newer than the stored access. If all rows have
 * been downloaded (`isComplete`), a missing row means that the access has ended.
 */
export async function findAccessNews(
  db: LibraryReader,
  { userId, isComplete }: { userId: AccountId; isComplete: boolean },
): Promise<AccessNews[]> {
  const prefix = noteAccessPrefix(userId)
  const known = await db.getAll<{ id: NoteId; value: string } & Partial<AccessRow>>(
    Sql`SELECT substr(s.name, ?1) AS id, s.value, ${ACCESS_COLUMNS_SQL} FROM client_state s
      LEFT JOIN shared_note_access a ON a.id = substr(s.name, ?1)
    WHERE s.name GLOB ?2`,
    [prefix.length + 1, `${prefix}*`],
  )
  return known.flatMap(({ id, value, ...row }) => {
    const stored = parseAccess(value)
    if (hasAccessRow(row)) {
      const isNews = row.revision > (stored?.rowRevision ?? -1)
      return isNews ? { noteId: id, next: accessOfRow(row) } : []
    }
    const hasEnded = stored?.state === 'granted' && stored.revision <= (stored.rowRevision ?? -1)
    return hasEnded && isComplete ? { noteId: id, next: endedAccess(stored) } : []
  })
}

/**
 * Finds notes whose access the server has confirmed since their row was downloaded, and whose row is gone. Only the server
 * knows whether a newer row is on its way, or the access has ended in the meantime.
 */
export async function findDoubtfulAccess(db: LibraryReader, userId: AccountId): Promise<NoteId[]> {
  const prefix = noteAccessPrefix(userId)
  const doubtful = await db.getAll<{ id: NoteId }>(
    Sql`SELECT substr(name, ?1) AS id FROM client_state
    WHERE name GLOB ?2 AND json_valid(value) AND value ->> 'state' = 'granted'
      AND value ->> '$.access.role' <> 'owner'
      AND value ->> 'revision' > coalesce(value ->> 'rowRevision', -1)
      AND substr(name, ?1) NOT IN (SELECT id FROM shared_note_access)`,
    [prefix.length + 1, `${prefix}*`],
  )
  return doubtful.map(({ id }) => id)
}

export async function saveAccessNews(
  ctx: WriteContext,
  { isComplete }: { isComplete: boolean },
): Promise<void> {
  const news = await findAccessNews(ctx.tx, { userId: ctx.userId, isComplete })
  for (const { noteId, next } of news) await saveNoteAccess(ctx, noteId, next)
}

function hasAccessRow(row: Partial<AccessRow>): row is AccessRow {
  return typeof row.noteId === 'string'
}

/**
 * Must be checked before a response of the server is stored. The access may have ended just now, and with it, the note's
 * text was removed from this device.
 */
export async function isAccessRevoked(ctx: WriteContext, noteId: NoteId): Promise<boolean> {
  return (await readNoteAccess(ctx.tx, ctx.userId, noteId))?.state === 'revoked'
}

/** Null if the person may edit the note. */
export function readOnlyReasonOf(stored: StoredNoteAccess | null): ReadOnlyReason | null {
  if (stored?.state === 'revoked') return 'removed'
  if (!stored?.access) return 'unknown'
  const { role, capabilities, paused } = stored.access
  if (paused) return 'paused'
  return role === 'reader' || !capabilities.editText ? 'reader' : null
}

/** After an access has ended, only a newer revision can restore it. */
function isNewer(stored: StoredNoteAccess, next: StoredNoteAccess): boolean {
  if (stored.revision !== next.revision) return stored.revision > next.revision
  return stored.state === 'revoked' && next.state === 'granted'
}

/**
 * It doesn't matter which share gives access. If a note moves between two fendles on which the person may write, their
 * unsent text stays in it.
 */
function whyKept(
  typedUnder: StoredNoteAccess | null,
  current: StoredNoteAccess,
): KeptReason | null {
  if (current.state === 'granted' && current.access?.role === 'owner') return null
  const end = readOnlyReasonOf(current)
  if (end === 'reader') return 'read_only'
  if (end === 'paused') return 'sharing_paused'
  return end === null && readOnlyReasonOf(typedUnder) === null ? null : 'access_revoked'
}
