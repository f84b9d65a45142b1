import { isoNow } from '@fendles/core/dates/rowTime'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { type AccountId, newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import {
  type LeaveNotes,
  type MemberRole,
  type RestoreSharingRequest,
  SHARES_MAX,
} from '@fendles/core/wire/sharing'
import { emailKey } from '../people/people'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { latestRevision } from './accessOf'
import { type Asker, expectOwner } from './rights'
import {
  changeShare,
  nextRevision,
  reopenShare,
  type StoredShare,
  saveShare,
  sharesWhere,
  UNDO_MS,
} from './shares'
import { SharingRefusedError } from './sharingRefusedError'

/** Includes ended shares. Oldest first. */
export function sharesOf({ db, account, target }: Asker): StoredShare[] {
  return sharesWhere(
    db,
    Sql`target = ? AND kind = ? AND account = ?`,
    target.id,
    target.kind,
    account,
  )
}

export const isOpen = ({ state }: StoredShare) => state === 'active' || state === 'invited'

/** The result is the same whether or not the address has an account, so that nobody can use this to find out. */
export function invite(
  asker: Asker,
  { email, role }: { email: string; role: MemberRole },
): StoredShare {
  const { db, account, target } = asker
  checkShareable(asker)
  const inviter = prepared(db, Sql`SELECT email FROM people WHERE user_id = ?`).get(account)
  if (emailKey(email) === inviter?.email) throw new SharingRefusedError('selfInvitation')

  const open = sharesOf(asker).filter(isOpen)
  const earlier = open.find((share) => share.invited_email === emailKey(email))
  if (earlier) return earlier.role === role ? earlier : changeShare(db, earlier, { role })
  if (open.length >= SHARES_MAX) throw new SharingRefusedError('full')
  return saveShare(db, {
    id: newId(),
    account,
    kind: target.kind,
    target: target.id,
    revision: nextRevision(db),
    state: 'invited',
    role,
    invited_email: emailKey(email),
    member: null,
    notes_stay: 0,
    created_at: isoNow(),
    ended_at: null,
    ending: null,
    ending_id: null,
  })
}

/** The Inbox can't be shared, because new notes go there if no fendle fits. */
function checkShareable(asker: Asker): void {
  const row = expectOwner(asker)
  const isInbox = 'parent_id' in row && isInboxFendle({ parentId: row.parent_id, name: row.name })
  if (isInbox) throw new SharingRefusedError('notShareable')
}

/** Refuses if the share has changed since the owner's device last saw it, so of two devices the first one wins. */
function findOpenShare(asker: Asker, id: string, revision: number): StoredShare {
  expectOwner(asker)
  const share = sharesOf(asker).find((one) => one.id === id)
  if (!share) throw new SharingRefusedError('notFound')
  if (!isOpen(share) || share.revision !== revision) throw new SharingRefusedError('changed')
  return share
}

export function changeRole(
  asker: Asker,
  { id, revision, role }: { id: string; revision: number; role: MemberRole },
): StoredShare {
  return changeShare(asker.db, findOpenShare(asker, id, revision), { role })
}

/** The member's notes stay on the fendle. */
export function removeMember(
  asker: Asker,
  { id, revision }: { id: string; revision: number },
): StoredShare {
  const share = findOpenShare(asker, id, revision)
  return changeShare(asker.db, share, {
    state: 'removed',
    ending: 'removed',
    ended_at: Date.now(),
  })
}

/** Members' notes leave the fendle, including those of people who had left before. */
export function stopSharing(
  asker: Asker,
  { accessRevision }: { accessRevision: number },
): { removed: StoredShare[]; endingId: string } {
  const { db, account, target } = asker
  expectOwner(asker)
  if (latestRevision(db, account, target) !== accessRevision) {
    throw new SharingRefusedError('changed')
  }
  const end = { notes_stay: 0, ending_id: newId() } as const
  const all = sharesOf(asker)
  for (const share of all) if (!isOpen(share) && share.notes_stay) changeShare(db, share, end)
  const removed = all.filter(isOpen).map((share) =>
    changeShare(db, share, {
      ...end,
      state: 'removed',
      ending: 'stopped',
      ended_at: Date.now(),
    }),
  )
  return { removed, endingId: end.ending_id }
}

/**
 * Undoes the end of sharing. Only possible for a short time, because people shouldn't regain access unexpectedly
 * months later. Members who left by themselves don't come back.
 */
export function restoreShares(asker: Asker, { shares, endingId }: RestoreSharingRequest): void {
  const { db } = asker
  checkShareable(asker)
  const all = sharesOf(asker)
  const ended = shares.map(({ id, revision }) => {
    const share = all.find((one) => one.id === id)
    if (!share) throw new SharingRefusedError('notFound')
    if (share.state !== 'removed' || share.revision !== revision) {
      throw new SharingRefusedError('changed')
    }
    if ((share.ended_at ?? 0) < Date.now() - UNDO_MS) throw new SharingRefusedError('tooLate')
    return share
  })
  for (const share of ended) {
    const newer = all.find((one) => isOpen(one) && one.invited_email === share.invited_email)
    // The person has already accepted a newer invitation. With two active shares, they would keep
    // their access when one of them ends.
    if (newer?.state === 'active') continue
    if (newer) changeShare(db, newer, { state: 'removed', ending: 'removed', ended_at: Date.now() })
    reopenShare(db, { ...share, role: newer?.role ?? share.role })
  }
  for (const share of all) {
    const hadEndedBefore = endingId && share.ending_id === endingId && !ended.includes(share)
    if (hadEndedBefore) changeShare(db, share, { notes_stay: 1, ending_id: null })
  }
}

/**
 * Ends a member's own access. Their notes stay on the fendle unless they choose to take them along. May be repeated,
 * because a device may have lost our response.
 */
export function leave({ db, account, target }: Asker, notesGo: LeaveNotes = 'keep'): void {
  const theirs = Sql`member = ? AND kind = ? AND target = ?`
  const shares = sharesWhere(db, theirs, account, target.kind, target.id)
  if (shares.length === 0) throw new SharingRefusedError('notFound')
  for (const share of shares) {
    const notes_stay = notesGo === 'take' ? 0 : share.notes_stay
    const end = { state: 'left', ending: 'left', ended_at: Date.now() } as const
    // Somebody who leaves while the owner deletes the note or fendle doesn't come back if the owner undoes that.
    if (isOpen(share) || share.ending === 'deleted') changeShare(db, share, { ...end, notes_stay })
    else if (share.notes_stay !== notes_stay) changeShare(db, share, { notes_stay })
  }
}

type Answer = {
  id: string
  kind: string
  revision: number
  /** The account of the invited person. */
  account: AccountId
  email: string
  isAccepted: boolean
}

export function answerInvitation(
  db: Database,
  { id, kind, revision, account, email, isAccepted }: Answer,
): void {
  const [share] = sharesWhere(db, Sql`id = ? AND kind = ? AND invited_email = ?`, id, kind, email)
  const state = isAccepted ? 'active' : 'declined'
  if (share?.state === state) return
  if (share?.state !== 'invited') throw new SharingRefusedError('notFound')
  if (share.revision !== revision) throw new SharingRefusedError('changed')
  changeShare(db, share, { state, ...(isAccepted && { member: account, notes_stay: 1 }) })
}
