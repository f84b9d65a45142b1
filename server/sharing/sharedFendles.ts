import type { AccountId, FendleId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import {
  ended_shares,
  share_people,
  shared_fendle_access,
  shared_fendle_copies,
} from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { groupBy } from '@fendles/core/values/groupBy'
import type { ShareEnd } from '@fendles/core/wire/sharing'
import { type AccountRows, accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { settleMembersNotes } from './membersNotes'
import { FENDLE_PEOPLE_SQL, type Grant, rightsOf } from './rights'
import { settleRows } from './settleRows'
import type { Settling } from './settling'
import { endWithTargets, nextRevision, sharesWhere } from './shares'
import { type SharePerson, shownPeople } from './shownPeople'

/** Somebody let into a fendle, by a share of it or of one above, which `shared` names. */
type FendlePerson = Grant & { fendle: FendleId; member: AccountId; shared: FendleId }

type FendleCopy = StoredRow<typeof shared_fendle_copies>

const PEOPLE_SQL = Sql`WITH RECURSIVE
  wanted_fendles (id) AS (SELECT id FROM categories WHERE account = ?1), ${FENDLE_PEOPLE_SQL}
  SELECT * FROM fendle_people WHERE owner = ?1`

const NOTES_TO_COME_SQL = Sql`SELECT count(*) AS count FROM (
  SELECT item_id FROM item_categories
    WHERE category_id IN (SELECT value FROM json_each(?1)) AND deleted_at IS NULL AND account <> ?2
  UNION SELECT note FROM taken_off_notes
    WHERE fendle IN (SELECT value FROM json_each(?1)) AND step = 'returning' AND account <> ?2)`

const IS_OF_OWNER_SQL = Sql`IN (SELECT id FROM categories WHERE account = ?)`

/**
 * Brings what others have of an owner's fendles in line with the shares and the fendles themselves.
 * Gives those that somebody gained, lost or sees in another way now: the notes on them have to follow.
 */
export function settleSharedFendles(settling: Settling, owner: AccountId): FendleId[] {
  const { db } = settling
  endWithTargets(db, { kind: 'fendle', owner })
  const people = prepared(db, PEOPLE_SQL).all(owner) as FendlePerson[]
  const tree: Tree = {
    owner,
    fendles: new Map(
      accountRows(db, owner)
        .where(fendles, Sql`true`)
        .map((row) => [row.id, row]),
    ),
    people: groupBy(people, ({ fendle }) => fendle),
  }
  const keptBy = groupBy(settleMembersNotes(settling, owner), ({ account }) => account)
  settlePeople(settling, tree, owner, ownFendlePeople(tree))

  const former = sharesWhere(db, Sql`account = ? AND kind = 'fendle' AND member IS NOT NULL`, owner)
  const members = new Set(former.flatMap(({ member }) => member ?? []))
  const changed = [...members].flatMap((account) => {
    const own = people.filter(({ member }) => member === account)
    const seen = new Set(own.map(({ fendle }) => fendle))
    const outermost = new Set(own.map(({ shared }) => shared))
    const kept = (keptBy.get(account) ?? []).map(({ fendle }) => fendle)
    const shown = [
      ...[...seen].flatMap((id) =>
        outermost.has(id) ? everybodyOn(tree, id) : directlyOn(tree, id),
      ),
      // Whoever left notes behind goes on seeing who reads them.
      ...[...new Set(kept)].filter((id) => !seen.has(id)).flatMap((id) => everybodyOn(tree, id)),
    ]
    settlePeople(settling, tree, account, shown)
    return settleMember(settling, tree, account, own)
  })
  return [...new Set(changed)]
}

type Tree = {
  owner: AccountId
  /** With deleted ones, whose names are still told to those who lose them. */
  fendles: Map<FendleId, StoredRow<typeof fendles>>
  people: Map<FendleId, FendlePerson[]>
}

function settleMember(
  settling: Settling,
  tree: Tree,
  account: AccountId,
  own: FendlePerson[],
): FendleId[] {
  const { db, touched } = settling
  const rows = accountRows(db, account)
  const before = rows.where(shared_fendle_copies, Sql`"owner_id" = ?`, tree.owner)
  const accessBefore = rows.where(shared_fendle_access, Sql`"id" ${IS_OF_OWNER_SQL}`, tree.owner)
  const knownAccess = new Map(accessBefore.map((row) => [row.fendle_id, row]))
  const knownCopies = new Map(before.map((copy) => [copy.id, copy]))
  const revisionNow = once(() => nextRevision(db))
  const grantsOf = groupBy(own, ({ fendle }) => fendle)
  const copiesOf = groupBy(before, ({ fendle_id }) => fendle_id)
  const sharesOn = (id: FendleId) => (copiesOf.get(id) ?? []).map(({ share_id }) => share_id).sort()

  const access = [...grantsOf].map(([id, grants]) => {
    const rights = rightsOf(grants)
    const known = knownAccess.get(id)
    const isSame = known?.role === rights?.role && String(sharesOn(id)) === String(rights?.grantIds)
    return {
      row: {
        id,
        fendle_id: id,
        role: rights?.role ?? null,
        access_revision: (isSame && known?.access_revision) || revisionNow(),
      },
      isSame,
      isNew: !known,
    }
  })
  const gained = access.filter(({ isNew }) => isNew).map(({ row }) => row.id)
  const changed = access.filter(({ isSame }) => !isSame).map(({ row }) => row.id)
  const lost = accessBefore.filter(({ id }) => !grantsOf.has(id as FendleId))
  const lostIds = lost.map(({ fendle_id }) => fendle_id)

  const ofOwner = { values: [...tree.fendles.keys()] }
  const hasNewAccess = settleRows(
    rows,
    shared_fendle_access,
    { column: 'id', ...ofOwner },
    access.map(({ row }) => row),
  )
  const revisionOf = new Map(access.map(({ row }) => [row.id, row.access_revision]))
  const arriving = arrivals(db, account, own, before)
  const copies = own.map(({ share, fendle, shared }) => {
    const id = pairId(share, fendle)
    const known = knownCopies.get(id)
    const source = tree.fendles.get(fendle)
    return {
      id,
      share_id: share,
      fendle_id: fendle,
      owner_id: tree.owner,
      parent_id: shared === fendle ? null : (source?.parent_id ?? null),
      name: source?.name ?? null,
      description: source?.description ?? null,
      color: source?.color ?? null,
      icon: source?.icon ?? null,
      sort_order: source?.sort_order ?? 0,
      notes_arriving: arriving.has(share) || known?.notes_arriving === 1,
      notes_expected: arriving.get(share) ?? known?.notes_expected ?? 0,
      access_revision: revisionOf.get(fendle) ?? null,
    }
  })
  const hasNewCopies = settleRows(
    rows,
    shared_fendle_copies,
    { column: 'fendle_id', ...ofOwner },
    copies,
  )
  tellOfEnds(settling, tree, rows, { before, lostIds })
  for (const id of gained) rows.remove(ended_shares, id)
  if (hasNewAccess || hasNewCopies) touched.add(account)
  return [...changed, ...lostIds]
}

/** How many notes come with each share through which the account gets further fendles. */
function arrivals(
  db: Database,
  account: AccountId,
  own: FendlePerson[],
  before: FendleCopy[],
): Map<string, number> {
  const known = new Set(before.map(({ id }) => id))
  const countOn = (ids: FendleId[]) =>
    Number(prepared(db, NOTES_TO_COME_SQL).get(JSON.stringify(ids), account)?.count)
  const counts = new Map<string, number>()
  for (const [share, people] of groupBy(own, (person) => person.share)) {
    const added = people.filter(({ fendle }) => !known.has(pairId(share, fendle)))
    const coming = added.length > 0 ? countOn(added.map(({ fendle }) => fendle)) : 0
    const isNew = added.length === people.length
    if (coming > 0) counts.set(share, isNew ? coming : countOn(people.map(({ fendle }) => fendle)))
  }
  return counts
}

/** Says how a fendle was lost, but not again for each of those in it. */
function tellOfEnds(
  { db, now }: Settling,
  { owner, fendles: all }: Tree,
  rows: AccountRows,
  { before, lostIds }: { before: FendleCopy[]; lostIds: FendleId[] },
): void {
  const lost = new Set(lostIds)
  const outermost = before.filter(
    ({ fendle_id, parent_id }) => lost.has(fendle_id) && !(parent_id && lost.has(parent_id)),
  )
  for (const { fendle_id: id, share_id, name } of outermost) {
    const [share] = sharesWhere(db, Sql`id = ?`, String(share_id))
    const isShared = share?.target === id
    const isDeleted = all.get(id)?.deleted_at !== null
    const reason: ShareEnd = (isShared && share?.ending) || (isDeleted ? 'deleted' : 'stopped')
    const { name: ownerName = null } = shownPeople(db, [owner])[0] ?? {}
    rows.save(ended_shares, {
      id,
      kind: 'fendle',
      fendle_name: name,
      owner_id: owner,
      owner_name: ownerName,
      reason,
      ended_at: now,
    })
  }
}

type PersonOn = SharePerson & { fendle: FendleId }

/** Who was let into the fendle itself. Those who see it from above are named up there. */
function directlyOn(tree: Tree, id: FendleId): PersonOn[] {
  const direct = (tree.people.get(id) ?? []).filter(({ shared }) => shared === id)
  return peopleOn(id, direct)
}

function everybodyOn(tree: Tree, id: FendleId): PersonOn[] {
  const owner = { fendle: id, account: tree.owner, role: 'owner' as const }
  return [owner, ...peopleOn(id, tree.people.get(id) ?? [])]
}

function ownFendlePeople(tree: Tree): PersonOn[] {
  return [...tree.fendles.keys()].flatMap((id) => {
    const direct = directlyOn(tree, id)
    const owner = { fendle: id, account: tree.owner, role: 'owner' as const }
    return direct.length > 0 ? [owner, ...direct] : []
  })
}

function peopleOn(fendle: FendleId, people: FendlePerson[]): PersonOn[] {
  return [...groupBy(people, ({ member }) => member)].map(([account, grants]) => ({
    fendle,
    account,
    role: rightsOf(grants)?.role ?? 'reader',
  }))
}

function settlePeople(
  { db, touched }: Settling,
  tree: Tree,
  account: AccountId,
  people: PersonOn[],
): void {
  const rows = accountRows(db, account)
  const looks = new Map(
    shownPeople(db, [...new Set(people.map((one) => one.account))]).map((one) => [one.id, one]),
  )
  const wanted = people.map(({ fendle, account: id, role }) => ({
    id: pairId(fendle, id),
    user_id: id,
    name: looks.get(id)?.name ?? null,
    picture_url: null,
    role,
    fendle_id: fendle,
  }))
  const values = [...tree.fendles.keys()]
  if (settleRows(rows, share_people, { column: 'fendle_id', values }, wanted)) touched.add(account)
}

function once<Result>(make: () => Result): () => Result {
  let made: { result: Result } | undefined
  return () => {
    made ??= { result: make() }
    return made.result
  }
}
