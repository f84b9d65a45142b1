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
import { once } from '@fendles/core/values/once'
import type { ShareEnd } from '@fendles/core/wire/sharing'
import { accountExistsSql } from '../storage/accountGuards'
import { type AccountRows, accountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import { prepared } from '../storage/prepared'
import { knownToSql, updateMembersNotes } from './membersNotes'
import { replaceRows } from './replaceRows'
import { FENDLE_PEOPLE_SQL, fendleRights, type Grant, rightsOf } from './rights'
import { nextRevision, sharesWhere } from './shares'
import type { OwnFendles, SharingUpdate } from './sharingUpdate'
import { type SharePerson, shownPeople } from './shownPeople'

/** Somebody with access to a fendle. `shared` is the fendle that was shared with them: this one or one above it. */
type FendlePerson = Grant & { fendle: FendleId; member: AccountId; shared: FendleId }

type FendleCopy = StoredRow<typeof shared_fendle_copies>

const PEOPLE_SQL = Sql`WITH RECURSIVE
  wanted_fendles (id) AS (SELECT value FROM json_each(?2)), ${FENDLE_PEOPLE_SQL}
  SELECT * FROM fendle_people WHERE owner = ?1`

const KNOWN_TO_SQL = Sql`SELECT account FROM (${knownToSql(Sql`?1`)})
  WHERE account <> ?2 AND ${accountExistsSql(Sql`account`)}`

const countNotesOnSql = (fendleIds: Sql) => Sql`SELECT account, count(*) AS count FROM (
    SELECT account, item_id FROM item_categories
      WHERE category_id IN (${fendleIds}) AND deleted_at IS NULL
    UNION SELECT account, note FROM taken_off_notes
      WHERE fendle IN (${fendleIds}) AND step = 'returning')
  GROUP BY account`

const NOTES_ON_SQL = countNotesOnSql(Sql`SELECT ?1`)

const NOTES_IN_SQL = Sql`WITH RECURSIVE inside (id) AS MATERIALIZED (
    SELECT ?1
    UNION SELECT c.id FROM inside CROSS JOIN categories c
      ON c.account = ?2 AND c.parent_id = inside.id AND c.deleted_at IS NULL)
  ${countNotesOnSql(Sql`SELECT id FROM inside`)}`

/**
 * How many people are updated within the request. The others are updated in the background: everybody gets a row about
 * everybody else, so the work grows with the square of their number.
 */
export const MAX_PEOPLE_IN_REQUEST = 20

type UpdatedFendles = {
  /** Fendles for which somebody's access has changed. The notes on them must be updated too. */
  changed: FendleId[]
  /** The number of people affected, including the owner. */
  people: number
  /** The people who still have to be updated in the background. */
  waiting: AccountId[]
}

/** People who are updated in the background. */
export type PeopleBehind = {
  accounts: readonly AccountId[]
  /** When the fendles were changed, in milliseconds. */
  since: number
}

/**
 * Updates other people's copies of an owner's fendles after a change to the fendles or their sharing. If a fendle was
 * moved, deleted or shared, `ids` must include the fendles inside it.
 */
export function updateSharedFendles(
  update: SharingUpdate,
  { owner, ids }: OwnFendles,
  behind?: PeopleBehind,
): UpdatedFendles {
  const { db } = update
  const since = behind?.since ?? Date.parse(update.now)
  const list = JSON.stringify(ids)
  const people = prepared(db, PEOPLE_SQL).all(owner, list) as FendlePerson[]
  const tree: Tree = {
    owner,
    fendles: new Map(
      accountRows(db, owner)
        .findAll(fendles, ids)
        .map((row) => [row.id, row]),
    ),
    people: groupBy(people, ({ fendle }) => fendle),
    notesOn: cachePerFendle((id) => prepared(db, NOTES_ON_SQL).all(id) as NoteCount[]),
    notesIn: cachePerFendle((id) => prepared(db, NOTES_IN_SQL).all(id, owner) as NoteCount[]),
    notesLeft: cachePerFendle(
      (id) => prepared(db, NOTES_LEFT_SQL).all(id, owner, since) as NotesLeft[],
    ),
  }
  const keptBy = groupBy(updateMembersNotes(update, { owner, ids }), ({ account }) => account)
  updatePeople(update, tree, owner, ownFendlePeople(tree))

  const rowsBefore = prepared(db, KNOWN_TO_SQL).all(list, owner) as { account: AccountId }[]
  const accountsBefore = new Set(rowsBefore.map(({ account }) => account))
  const accountsNow = new Set([...people.map(({ member }) => member), ...keptBy.keys()])
  const members = [
    // People who gain or lose access come first, because they would notice a delay most.
    ...accountsNow.symmetricDifference(accountsBefore),
    ...accountsNow.intersection(accountsBefore),
  ]
  const changed = (behind?.accounts ?? members.slice(0, MAX_PEOPLE_IN_REQUEST)).flatMap(
    (account) => {
      const memberGrants = people.filter(({ member }) => member === account)
      const visible = new Set(memberGrants.map(({ fendle }) => fendle))
      const outermost = new Set(memberGrants.map(({ shared }) => shared))
      const kept = (keptBy.get(account) ?? []).map(({ fendle }) => fendle)
      const visiblePeople = [
        ...[...visible].flatMap((id) =>
          outermost.has(id) ? everybodyOn(tree, id) : directlyOn(tree, id),
        ),
        // People who lost access but still have notes on the fendle can see who reads these notes.
        ...[...new Set(kept)]
          .filter((id) => !visible.has(id))
          .flatMap((id) => everybodyOn(tree, id)),
      ]
      const changedFendles = updateMember(update, tree, account, memberGrants)
      updatePeople(update, tree, account, visiblePeople)
      return changedFendles
    },
  )
  return {
    changed: [...new Set(changed)],
    people: members.length + 1,
    waiting: behind ? [] : members.slice(MAX_PEOPLE_IN_REQUEST),
  }
}

/** The changed fendles of one owner, with the people and notes on them. */
type Tree = {
  owner: AccountId
  /** Includes deleted fendles, because people who lose one are told why. */
  fendles: Map<FendleId, StoredRow<typeof fendles>>
  people: Map<FendleId, FendlePerson[]>
  /** How many notes each person has on a fendle. */
  notesOn: (id: FendleId) => NoteCount[]
  /** How many notes each person has on a fendle and the fendles inside it. */
  notesIn: (id: FendleId) => NoteCount[]
  /** For each member, how many notes they left on a fendle they lost and on the fendles inside it. */
  notesLeft: (id: FendleId) => NotesLeft[]
}

type NoteCount = { account: AccountId; count: number }

/** `inner` is a JSON array of the fendles inside the lost one that contain notes of `account`. */
type NotesLeft = NoteCount & { inner: string }

function updateMember(
  update: SharingUpdate,
  tree: Tree,
  account: AccountId,
  memberGrants: FendlePerson[],
): FendleId[] {
  const { db, touched } = update
  const rows = accountRows(db, account)
  const ids = [...tree.fendles.keys()]
  const isOfThese = Sql`"fendle_id" ${IS_ONE_OF_SQL}`
  const before = rows.where(shared_fendle_copies, isOfThese, JSON.stringify(ids))
  const accessBefore = rows.findAll(shared_fendle_access, ids)
  const knownAccess = new Map(accessBefore.map((row) => [row.fendle_id, row]))
  const knownCopies = new Map(before.map((copy) => [copy.id, copy]))
  const revisionNow = once(() => nextRevision(db))
  const grantsOf = groupBy(memberGrants, ({ fendle }) => fendle)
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

  const hasNewAccess = replaceRows(
    rows,
    shared_fendle_access,
    { column: 'id', values: ids },
    access.map(({ row }) => row),
  )
  const revisionOf = new Map(access.map(({ row }) => [row.id, row.access_revision]))
  const arriving = arrivals(tree, account, memberGrants, before)
  const copies = memberGrants.map(({ share, fendle, shared }) => {
    const id = pairId(share, fendle)
    const knownCopy = knownCopies.get(id)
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
      notes_arriving: arriving.has(share) || knownCopy?.notes_arriving === 1,
      notes_expected: arriving.get(share) ?? knownCopy?.notes_expected ?? 0,
      access_revision: revisionOf.get(fendle) ?? null,
    }
  })
  const hasNewCopies = replaceRows(
    rows,
    shared_fendle_copies,
    { column: 'fendle_id', values: ids },
    copies,
  )
  recordEnds(update, tree, rows, { before, lostIds })
  for (const id of gained) rows.remove(ended_shares, id)
  if (hasNewAccess || hasNewCopies) touched.add(account)
  return [...changed, ...lostIds]
}

/** For each share that newly gives access to fendles, counts the other people's notes that will arrive. */
function arrivals(
  { notesOn, notesIn }: Tree,
  account: AccountId,
  memberGrants: FendlePerson[],
  before: FendleCopy[],
): Map<string, number> {
  const idsBefore = new Set(before.map(({ id }) => id))
  const ofOthers = (all: NoteCount[]) =>
    all.reduce((sum, one) => (one.account === account ? sum : sum + one.count), 0)
  const counts = new Map<string, number>()
  for (const [share, people] of groupBy(memberGrants, (person) => person.share)) {
    const added = people.filter(({ fendle }) => !idsBefore.has(pairId(share, fendle)))
    const [first] = added
    if (!first) continue
    // The shared fendle itself is new, or others' notes are on a fendle that was moved into it.
    const isNew = added.some(({ fendle, shared }) => fendle === shared)
    if (!isNew && !added.some(({ fendle }) => ofOthers(notesOn(fendle)) > 0)) continue
    const ofShare = ofOthers(notesIn(first.shared))
    if (ofShare > 0) counts.set(share, ofShare)
  }
  return counts
}

/**
 * Counts each member's notes on a lost fendle and on the fendles inside it. Notes that are being
 * removed because sharing has ended count too.
 */
const NOTES_LEFT_SQL = Sql`WITH RECURSIVE inside (id, name) AS MATERIALIZED (
    SELECT id, name FROM categories WHERE id = ?1 AND account = ?2
    UNION SELECT c.id, c.name FROM inside CROSS JOIN categories c
      ON c.account = ?2 AND c.parent_id = inside.id),
  lying (account, note, id, name) AS (
    SELECT f.account, f.item_id, inside.id, inside.name
      FROM inside CROSS JOIN item_categories f ON f.category_id = inside.id
      WHERE f.account <> ?2 AND f.deleted_at IS NULL
    UNION ALL SELECT t.account, t.note, inside.id, inside.name
      FROM taken_off_notes t CROSS JOIN inside ON inside.id = t.fendle
      WHERE t.account <> ?2 AND t.taken_at >= ?3 AND NOT t.by_owner)
  SELECT account, count(DISTINCT note) AS count,
    json_group_array(DISTINCT json_object('id', id, 'name', name)) FILTER (WHERE id <> ?1) AS inner
  FROM lying GROUP BY account`

/** Records why somebody lost access to a fendle. Doesn't repeat this for the fendles inside it. */
function recordEnds(
  { db, now }: SharingUpdate,
  { owner, fendles: all, notesLeft }: Tree,
  rows: AccountRows,
  { before, lostIds }: { before: FendleCopy[]; lostIds: FendleId[] },
): void {
  const lost = new Set(lostIds)
  const isLost = (id: FendleId) => lost.has(id) || fendleRights(db, rows.account, id) === null
  const outermost = before.filter(
    ({ fendle_id, parent_id }) => lost.has(fendle_id) && !(parent_id && isLost(parent_id)),
  )
  const sharedItself = new Set(
    before.filter(({ parent_id }) => parent_id === null).map(({ fendle_id }) => fendle_id),
  )
  for (const { fendle_id: id, share_id, name } of outermost) {
    const [share] = sharesWhere(db, Sql`id = ?`, String(share_id))
    const isShared = share?.target === id
    // A share is only missing if its owner's account was deleted.
    const isDeleted = !share || all.get(id)?.deleted_at !== null
    const reason: ShareEnd = (isShared && share?.ending) || (isDeleted ? 'deleted' : 'stopped')
    // A deleted owner's name is only left in the members' rows.
    const shownOwner = shownPeople(db, [owner])[0] ?? rows.find(share_people, pairId(id, owner))
    const left = notesLeft(id).find(({ account }) => account === rows.account)
    rows.save(ended_shares, {
      id,
      kind: 'fendle',
      fendle_name: name,
      owner_id: owner,
      owner_name: shownOwner?.name ?? null,
      reason,
      ended_at: now,
      note_count: left?.count ?? (sharedItself.has(id) ? 0 : null),
      inner_fendles: JSON.parse(left?.inner ?? '[]'),
    })
  }
}

type PersonOn = SharePerson & { fendle: FendleId }

/**
 * People with whom this fendle itself was shared. People who have access through an outer fendle
 * are listed on that outer fendle.
 */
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

function updatePeople(
  { db, touched }: SharingUpdate,
  tree: Tree,
  account: AccountId,
  people: PersonOn[],
): void {
  const rows = accountRows(db, account)
  const shownById = new Map(
    shownPeople(db, [...new Set(people.map((one) => one.account))]).map((one) => [one.id, one]),
  )
  const wanted = people.map(({ fendle, account: id, role }) => ({
    id: pairId(fendle, id),
    user_id: id,
    name: shownById.get(id)?.name ?? null,
    picture_url: null,
    role,
    fendle_id: fendle,
  }))
  const values = [...tree.fendles.keys()]
  if (replaceRows(rows, share_people, { column: 'fendle_id', values }, wanted)) touched.add(account)
}

/** Caches the result for each fendle, because the same counts are needed for every member. */
function cachePerFendle<Result>(read: (id: FendleId) => Result): (id: FendleId) => Result {
  const cache = new Map<FendleId, () => Result>()
  return (id) => {
    const result = cache.get(id) ?? once(() => read(id))
    cache.set(id, result)
    return result()
  }
}
