import { type AccountId, type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { at } from '@fendles/core/values/at'
import { groupBy } from '@fendles/core/values/groupBy'
import { paths } from '@fendles/core/wire/paths'
import {
  changeShareRequestSchema,
  type FendleContents,
  inviteRequestSchema,
  leaveRequestSchema,
  type NoteLinkAnswer,
  restoreSharingRequestSchema,
  SHARING_REFUSALS,
  type Share,
  type SharedByMe,
  type ShareListing,
  shareRevisionRequestSchema,
  shareTargetSchema,
  stopSharingRequestSchema,
} from '@fendles/core/wire/sharing'
import { type Context, Hono } from 'hono'
import type { ServerContext } from '../context'
import type { SignedInEnv } from '../people/signedIn'
import { readBody } from '../readBody'
import { accountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import { prepared } from '../storage/prepared'
import { accessOf } from './accessOf'
import { countRestoredNotes } from './countRestoredNotes'
import { waitingInvitations } from './invitations'
import { CONCERNS_NOTE_SQL, fendleRights, noteRights } from './rights'
import { isSharedNote } from './seenByOthers'
import {
  answerInvitation,
  changeRole,
  invite,
  isOpen,
  leave,
  removeMember,
  restoreShares,
  sharesOf,
  stopSharing,
} from './shareChanges'
import { type StoredShare, sharesWhere } from './shares'
import { SharingRefusedError } from './sharingRefusedError'
import { shownPeople } from './shownPeople'

const REFUSAL_STATUS = {
  notFound: 404,
  notShareable: 422,
  selfInvitation: 422,
  changed: 409,
  tooLate: 409,
  full: 409,
} as const

// CROSS JOIN makes SQLite start from this fendle. Otherwise it might go through everybody's notes.
const IN_FENDLE_SQL = Sql`WITH RECURSIVE inside (id) AS (
    VALUES (?2)
    UNION SELECT c.id FROM inside CROSS JOIN categories c
      ON c.account = ?1 AND c.parent_id = inside.id AND c.deleted_at IS NULL)
  SELECT (SELECT count(*) - 1 FROM inside) AS subFendleCount, (
    SELECT count(DISTINCT f.item_id) FROM inside
      CROSS JOIN item_categories f ON f.category_id = inside.id AND f.deleted_at IS NULL
      CROSS JOIN items i ON i.account = f.account AND i.id = f.item_id AND i.deleted_at IS NULL
  ) AS noteCount`

export function sharingRoutes({ db, people, sharing }: ServerContext) {
  const routes = new Hono<SignedInEnv>()
  routes.onError((error, c) => {
    if (!(error instanceof SharingRefusedError)) throw error
    const code = SHARING_REFUSALS[error.reason]
    return c.json({ error: code, code }, REFUSAL_STATUS[error.reason])
  })

  function readTarget(c: Context<SignedInEnv>) {
    const { kind, id } = c.req.param()
    const target = shareTargetSchema.safeParse({ kind, id }).data
    if (!target) throw new SharingRefusedError('notFound')
    return { db, account: c.get('userId'), target }
  }

  const emailOf = (c: Context<SignedInEnv>) => people.ownerOf(c.get('userId'))?.email ?? ''
  const shareIdOf = (c: Context) => c.req.param('share') ?? ''
  const changeShare = (change: () => StoredShare) => shownShares(db, [transaction(db, change)])[0]

  routes.get(paths.sharing.byMe, (c) => c.json(sharedBy(db, c.get('userId'))))

  routes.get(paths.sharing.shares(':kind', ':id'), (c) => {
    const { account, target } = readTarget(c)
    const rights =
      target.kind === 'note'
        ? noteRights(db, account, target.id)
        : fendleRights(db, account, target.id)
    if (!rights) throw new SharingRefusedError('notFound')
    const isOwner = rights.role === 'owner'
    const listing: ShareListing = {
      access: accessOf(db, account, target, rights),
      shares: isOwner ? shownShares(db, withWriters(sharesOf({ db, account, target }))) : [],
      contents: target.kind === 'fendle' ? contentsOf(db, rights.ownerId, target.id) : null,
    }
    return c.json(listing)
  })

  routes.post(paths.sharing.shares(':kind', ':id'), async (c) => {
    const request = await readBody(c, inviteRequestSchema)
    return c.json(changeShare(() => invite(readTarget(c), request)))
  })

  routes.patch(paths.sharing.share(':kind', ':id', ':share'), async (c) => {
    const change = { ...(await readBody(c, changeShareRequestSchema)), id: shareIdOf(c) }
    return c.json(changeShare(() => changeRole(readTarget(c), change)))
  })

  routes.delete(paths.sharing.share(':kind', ':id', ':share'), async (c) => {
    const end = { ...(await readBody(c, shareRevisionRequestSchema)), id: shareIdOf(c) }
    return c.json(changeShare(() => removeMember(readTarget(c), end)))
  })

  routes.post(paths.sharing.stop(':kind', ':id'), async (c) => {
    const request = await readBody(c, stopSharingRequestSchema)
    const { removed, endingId } = transaction(db, () => stopSharing(readTarget(c), request))
    return c.json({ removed: shownShares(db, removed), endingId })
  })

  routes.post(paths.sharing.restore(':kind', ':id'), async (c) => {
    const request = await readBody(c, restoreSharingRequestSchema)
    const { endingId } = request
    const asker = readTarget(c)
    const restore = () => {
      restoreShares(asker, request)
      sharing.settle()
    }
    const counts = transaction(db, () => countRestoredNotes(asker, { endingId, restore }))
    return c.json(asker.target.kind === 'fendle' && endingId ? { notes: counts } : {})
  })

  routes.post(paths.sharing.leave(':kind', ':id'), async (c) => {
    const request = await readBody(c, leaveRequestSchema)
    transaction(db, () => leave(readTarget(c), request.notes))
    return c.json({})
  })

  routes.get(paths.sharing.invitations, (c) =>
    c.json(waitingInvitations(db, emailOf(c), { withFendles: c.req.query('fendles') === '1' })),
  )

  for (const [path, isAccepted] of [
    [paths.sharing.acceptInvitation(':kind', ':id'), true],
    [paths.sharing.declineInvitation(':kind', ':id'), false],
  ] as const) {
    routes.post(path, async (c) => {
      const { revision } = await readBody(c, shareRevisionRequestSchema)
      const [kind, id] = [c.req.param('kind') ?? '', c.req.param('id') ?? '']
      const [account, email] = [c.get('userId'), emailOf(c)]
      const answer = { id, kind, revision, account, email, isAccepted }
      transaction(db, () => answerInvitation(db, answer))
      return c.json({})
    })
  }

  routes.get(paths.note.link(':id'), (c) => {
    const noteId = idFrom<NoteId>(c.req.param('id') ?? '')
    return c.json(linkAnswer(db, { account: c.get('userId'), email: emailOf(c), noteId }))
  })
  return routes
}

function shownShares(db: Database, shares: readonly StoredShare[]): Share[] {
  const members = new Set(shares.flatMap(({ member }) => member ?? []))
  const people = new Map(shownPeople(db, [...members]).map((person) => [person.id, person]))
  return shares.map((share) => {
    const person = share.member && people.get(share.member)
    return {
      id: share.id,
      revision: share.revision,
      state: share.state,
      role: share.role,
      invitedEmail: share.invited_email,
      acceptedUserId: share.member,
      person: person ? { name: person.givenName, pictureUrl: null } : null,
    }
  })
}

/** All open shares. For people without one, their last share if they declined or left. */
function listed(shares: readonly StoredShare[]): StoredShare[] {
  const open = shares.filter(isOpen)
  const latest = new Map([...shares, ...open].map((share) => [share.invited_email, share]))
  const isShown = (share: StoredShare) =>
    isOpen(share) || (share.state !== 'removed' && latest.get(share.invited_email) === share)
  return shares.filter(isShown)
}

/** Includes people who were removed, but whose notes are still on the fendle. They leave it when sharing stops. */
function withWriters(shares: readonly StoredShare[]): StoredShare[] {
  return [...listed(shares), ...shares.filter((one) => one.state === 'removed' && one.notes_stay)]
}

function contentsOf(db: Database, owner: AccountId, fendleId: FendleId): FendleContents {
  return prepared(db, IN_FENDLE_SQL).get(owner, fendleId) as FendleContents
}

function sharedBy(db: Database, account: AccountId): SharedByMe {
  const all = groupBy(sharesWhere(db, Sql`account = ?`, account), ({ target }) => target)
  const open = [...all.values()].filter((shares) => shares.some(isOpen)).flatMap(listed)
  const sharesOn = groupBy(
    shownShares(db, open).map((share, index) => ({ share, target: at(open, index).target })),
    ({ target }) => target,
  )
  /** Reads the names of all shared notes or fendles in one query, because there may be thousands. */
  function withShares<Named extends { id: string }>(
    columnsFromTable: Sql,
  ): (Named & { shares: Share[] })[] {
    const sql = Sql`SELECT ${columnsFromTable} WHERE account = ? AND id ${IS_ONE_OF_SQL} AND deleted_at IS NULL`
    const found = prepared(db, sql).all(account, JSON.stringify([...sharesOn.keys()])) as Named[]
    const byId = new Map<string, Named>(found.map((row) => [row.id, row]))
    return [...sharesOn].flatMap(([id, shares]) => {
      const row = byId.get(id)
      return row ? { ...row, shares: shares.map(({ share }) => share) } : []
    })
  }
  return {
    notes: withShares<{ id: NoteId; title: string | null }>(Sql`id, title FROM items`),
    fendles: withShares<{ id: FendleId; name: string | null }>(Sql`id, name FROM categories`),
  }
}

/** Whether somebody who opens a link to a note has access, and if not, why. Reveals nothing about the content. */
function linkAnswer(
  db: Database,
  { account, email, noteId }: { account: AccountId; email: string; noteId: NoteId },
): NoteLinkAnswer {
  const rights = noteRights(db, account, noteId)
  const isDeleted = accountRows(db, account).find(notes, noteId)?.deleted_at
  if (rights) return { state: isDeleted ? 'not_found' : 'open' }
  const ofNote = sharesWhere(db, CONCERNS_NOTE_SQL, JSON.stringify([noteId]))
  const waiting = ofNote.find((one) => one.state === 'invited' && one.invited_email === email)
  if (waiting) return { state: 'invited', shareId: waiting.id }
  if (ofNote.some(({ member }) => member === account)) return { state: 'ended' }
  return { state: isSharedNote(db, noteId) ? 'specific_people' : 'not_found' }
}
