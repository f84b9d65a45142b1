import { isoNow } from '@fendles/core/dates/rowTime'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { shared_fendle_access, shared_note_access } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import type { NoteAccessSummary } from '@fendles/core/wire/noteAccess'
import type { ShareTarget } from '@fendles/core/wire/sharing'
import { accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import { prepared } from '../storage/prepared'
import type { Rights } from './rights'
import { updateNoteAccess } from './updateNoteAccess'

export function accessOf(
  db: Database,
  account: AccountId,
  target: ShareTarget,
  rights: Rights,
): Omit<NoteAccessSummary, 'noteId'> {
  const { ownerId, role, grantIds } = rights
  const isOwner = role === 'owner'
  return {
    ownerId,
    role,
    accessRevision: isOwner
      ? latestRevision(db, account, target)
      : memberRevision(db, account, target, rights),
    grantIds,
    capabilities: {
      editText: role !== 'reader',
      manageMembers: isOwner,
      invite: isOwner,
      leave: !isOwner,
      readSource: true,
    },
  }
}

/** A number that increases with every change to a share of `target`. */
export function latestRevision(db: Database, owner: AccountId, target: ShareTarget): number {
  const sql = Sql`SELECT max(revision) AS latest FROM shares WHERE target = ? AND account = ?`
  return Number(prepared(db, sql).get(target.id, owner)?.latest ?? 1)
}

function memberRevision(
  db: Database,
  account: AccountId,
  { kind, id }: ShareTarget,
  rights: Rights,
): number {
  const rows = accountRows(db, account)
  if (kind === 'fendle') return rows.find(shared_fendle_access, id)?.access_revision ?? 1
  return noteRevision(db, account, id, rights)
}

/**
 * The revision of a member's access to a note. Right after the access has changed, its row may be missing or outdated,
 * so this updates the row first.
 */
function noteRevision(
  db: Database,
  account: AccountId,
  noteId: NoteId,
  { role, grantIds }: Rights,
): number {
  const findRow = () => accountRows(db, account).find(shared_note_access, noteId)
  const row = findRow()
  const isSettled = row?.role === role && row.grant_ids === JSON.stringify(grantIds)
  if (!isSettled) {
    const update = { db, now: isoNow(), touched: new Set<AccountId>() }
    transaction(db, () => updateNoteAccess(update, [noteId]))
  }
  return findRow()?.access_revision ?? 1
}
