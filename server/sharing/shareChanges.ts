import { isoNow } from '@fendles/core/dates/rowTime'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { type AccountId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import {
  type LeaveNotes,
  type RestoreSharingRequest,
  SHARES_MAX,
  type SHARING_REFUSALS,
  type SharedRole,
  type ShareTarget,
} from '@fendles/core/wire/sharing'
import { emailKey } from '../people/people'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { latestRevision } from './accessOf'
import {
  changeShare,
  nextRevision,
  reopenShare,
  type StoredShare,
  saveShare,
  sharesWhere,
  UNDO_MS,
} from './shares'

/** Why a change of sharing can't be done, for a device that words it. */
export class SharingRefusedError extends Error {
  override name = 'SharingRefusedError'
  constructor(readonly reason: keyof typeof SHARING_REFUSALS) {
    super(`Sharing refused: ${reason}`)
  }
}

/** Who asks, and about which note or fendle. Only `leave` is for those that somebody else owns. */
type Owner = { db: Database; account: AccountId; target: ShareTarget }

/** All shares of it that there ever were, the oldest first. */
export function sharesOf({ db, account, target }: Owner): StoredShare[] {
  return sharesWhere(
    db,
    Sql`target = ? AND kind = ? AND account = ?`,
    target.id,
    target.kind,
    account,
  )
}

export const isOpen = ({ state }: StoredShare) => state === 'active' || state === 'invited'

/** Asks somebody to come. The answer is the same whether that address has an account or not. */
export function invite(
  owner: Owner,
  { email, role }: { email: string; role: SharedRole },
): StoredShare {
  const { db, account, target } = owner
  checkShareable(owner)
  const own = prepared(db, Sql`SELECT email FROM people WHERE user_id = ?`).get(account)
  if (emailKey(email) === own?.email) throw new SharingRefusedError('selfInvitation')

  const open = sharesOf(owner).filter(isOpen)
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

/** What isn't the asker's doesn't exist for them. */
function ownTarget({ db, account, target }: Owner) {
  const rows = accountRows(db, account)
  const { kind, id } = target
  const own = kind === 'note' ? rows.find(notes, id) : rows.find(fendles, id)
  if (!own || own.deleted_at !== null) throw new SharingRefusedError('notFound')
  return own
}

/** Each new note lies in the Inbox first, so all of them would be shown. */
function checkShareable(owner: Owner): void {
  const own = ownTarget(owner)
  const isInbox = 'parent_id' in own && isInboxFendle({ parentId: own.parent_id, name: own.name })
  if (isInbox) throw new SharingRefusedError('notShareable')
}

/** The share as its owner last saw it. Of two devices, the first one decides. */
function openShare(owner: Owner, id: string, revision: number): StoredShare {
  const share = sharesOf(owner).find((one) => one.id === id)
  if (!share) throw new SharingRefusedError('notFound')
  if (!isOpen(share) || share.revision !== revision) throw new SharingRefusedError('changed')
  return share
}

export function changeRole(
  owner: Owner,
  { id, revision, role }: { id: string; revision: number; role: SharedRole },
): StoredShare {
  return changeShare(owner.db, openShare(owner, id, revision), { role })
}

/** What the person put on a fendle stays there, until they or its owner take it off. */
export function removeMember(
  owner: Owner,
  { id, revision }: { id: string; revision: number },
): StoredShare {
  const share = openShare(owner, id, revision)
  return changeShare(owner.db, share, {
    state: 'removed',
    ending: 'removed',
    ended_at: Date.now(),
  })
}

/** Ends it for everybody. Members' notes leave a fendle, also of those who were gone already. */
export function stopSharing(
  owner: Owner,
  { accessRevision }: { accessRevision: number },
): { removed: StoredShare[]; endingId: string } {
  const { db, account, target } = owner
  ownTarget(owner)
  if (latestRevision(db, account, target) !== accessRevision) {
    throw new SharingRefusedError('changed')
  }
  const end = { notes_stay: 0, ending_id: newId() } as const
  const all = sharesOf(owner)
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
 * Takes an end back, as long as devices offer it: months later it would bring people back unasked.
 * Whoever left stays away.
 */
export function restoreShares(owner: Owner, { shares, endingId }: RestoreSharingRequest): void {
  const { db } = owner
  checkShareable(owner)
  const all = sharesOf(owner)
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
    const again = all.find((one) => isOpen(one) && one.invited_email === share.invited_email)
    // With two shares, whoever is removed again would still be in by the other one.
    if (again?.state === 'active') continue
    if (again) changeShare(db, again, { state: 'removed', ending: 'removed', ended_at: Date.now() })
    reopenShare(db, { ...share, role: again?.role ?? share.role })
  }
  for (const share of all) {
    const wasGone = endingId && share.ending_id === endingId && !ended.includes(share)
    if (wasGone) changeShare(db, share, { notes_stay: 1, ending_id: null })
  }
}

/**
 * Ends a member's own access. Their notes stay on a fendle, unless they take them along. As with the
 * answer to an invitation, a device that lost our answer may ask twice.
 */
export function leave({ db, account, target }: Owner, notesGo: LeaveNotes = 'keep'): void {
  const theirs = Sql`member = ? AND kind = ? AND target = ?`
  const own = sharesWhere(db, theirs, account, target.kind, target.id)
  if (own.length === 0) throw new SharingRefusedError('notFound')
  for (const share of own) {
    const notes_stay = notesGo === 'take' ? 0 : share.notes_stay
    const end = { state: 'left', ending: 'left', ended_at: Date.now() } as const
    if (isOpen(share)) changeShare(db, share, { ...end, notes_stay })
    else if (share.notes_stay !== notes_stay) changeShare(db, share, { notes_stay })
  }
}

type Answer = {
  id: string
  kind: string
  revision: number
  /** Who was asked. */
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
