import { type AccountId, type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import {
  type AccessChange,
  fendlesNamedBy,
  findAccessChange,
  type LibraryChange,
  type Surroundings,
} from '@fendles/core/sharing/accessChange'
import { groupBy } from '@fendles/core/values/groupBy'
import { fendlesOfNote } from '../operations/noteFilings'
import { type AccountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { FENDLE_PEOPLE_SQL } from './rights'
import { UNDO_MS } from './shares'
import { shownPeople } from './shownPeople'

type Filing = { noteId: NoteId; fendleId: FendleId }
type NestedFendle = { id: FendleId; parentId: FendleId | null; ownerId: AccountId }

/** Finds out who would gain or lose access to notes and fendles because of a change. */
export async function readAccessChange(
  { db, account }: AccountRows,
  change: LibraryChange,
): Promise<AccessChange> {
  const { gained, lost } = await findAccessChange(change, {
    me: account,
    shares: async () => hasShared(db, account),
    around: async (part) => surroundingsOf(db, part),
    inside: async (fendleIds) => insideOf(db, fendleIds),
  })
  const ids = [...gained, ...lost].map(({ userId }) => userId)
  const nameOf = new Map(shownPeople(db, ids).map(({ id, name }) => [id, name]))
  const named = (people: typeof gained) =>
    people.map((one) => ({ ...one, name: nameOf.get(one.userId) ?? null }))
  return { gained: named(gained), lost: named(lost) }
}

/**
 * Whether the account was ever the owner or a member of an accepted share. If not, callers skip
 * their other checks.
 */
export function hasShared(db: Database, account: AccountId): boolean {
  const sql = Sql`SELECT 1 FROM shares WHERE account = ? AND member IS NOT NULL
    UNION ALL SELECT 1 FROM shares WHERE member = ? LIMIT 1`
  return prepared(db, sql).get(account, account) !== undefined
}

/** Somebody who can see a note or fendle, or could after accepting an invitation. */
export type Viewer = {
  /** The share that gives access. Owners need none, so theirs is the id of their account. */
  share: string
  member: AccountId | null
  /** The revision of an invitation that nobody has answered yet. */
  invited: number | null
}

// Includes deleted fendles, because their content has moved to their parent, where the same people see it. On other
// people's fendles, open invitations don't count. Only the owner may know about them, and people with notes there are
// told when somebody joins.
const VIEWERS_SQL = Sql`WITH RECURSIVE above (id, owner, parent) AS (
    SELECT id, account, parent_id FROM categories WHERE id ${IS_ONE_OF_SQL}
    UNION SELECT c.id, c.account, c.parent_id FROM above CROSS JOIN categories c
      ON c.account = above.owner AND c.id = above.parent)
  SELECT s.id AS share, s.member, iif(s.state = 'invited', s.revision, NULL) AS invited
    FROM (SELECT id FROM above UNION SELECT ?) AS seen CROSS JOIN shares s ON s.target = seen.id
      AND (s.state = 'active' OR s.state = 'invited' AND s.account = ?)
  UNION SELECT owner, owner, NULL FROM above`

/** Everybody who can see a note or fendle that is on or in these fendles. */
export function viewersOf(
  { db, account }: AccountRows,
  id: NoteId | FendleId,
  places: readonly FendleId[],
): Viewer[] {
  return prepared(db, VIEWERS_SQL).all(JSON.stringify(places), id, account) as Viewer[]
}

/** Like `viewersOf`, without people who are only invited. The account itself can always see its notes and fendles. */
function membersOf(
  rows: AccountRows,
  id: NoteId | FendleId,
  places: readonly FendleId[],
): Set<AccountId> {
  const members = viewersOf(rows, id, places).flatMap(({ member }) => member ?? [])
  return new Set([rows.account, ...members])
}

/** Whether somebody who can't see the fendle now could see it inside the other one. */
export function wouldShowFendle(
  rows: AccountRows,
  { fendleId, parentId }: { fendleId: FendleId; parentId: FendleId },
): boolean {
  const current = membersOf(rows, fendleId, [fendleId])
  return !membersOf(rows, fendleId, [parentId]).isSubsetOf(current)
}

const LEFT_FENDLES_SQL = Sql`SELECT category_id AS id FROM item_categories
  WHERE account = ? AND item_id = ? AND (deleted_at > ? OR deleted_at IS NOT NULL AND category_id ${IS_ONE_OF_SQL})
    AND category_id IN (SELECT id FROM categories WHERE deleted_at IS NULL)`

/**
 * Whether the fendle would show the note again to somebody who lost it when the note was taken off a fendle, either
 * after `since` or without the device noticing. `expected` are the fendles that the device thinks the note is on.
 */
export function wasTakenFromViewers(
  rows: AccountRows,
  { noteId, fendleId, since, expected }: Filing & { since: string; expected: readonly FendleId[] },
): boolean {
  const left = prepared(rows.db, LEFT_FENDLES_SQL).all(
    rows.account,
    noteId,
    since,
    JSON.stringify(expected),
  )
  if (left.length === 0) return false
  const former = membersOf(
    rows,
    noteId,
    left.map(({ id }) => idFrom<FendleId>(String(id))),
  )
  const current = membersOf(rows, noteId, fendlesOfNote({ rows }, noteId))
  return !membersOf(rows, noteId, [fendleId]).intersection(former).isSubsetOf(current)
}

/**
 * Returns which of the fendles would still show a note to somebody from whom it is taken away by moving it from the
 * fendles `from` to the fendles `to`.
 */
export function stillShowingNote(
  rows: AccountRows,
  noteId: NoteId,
  { from, to, fendleIds }: Record<'from' | 'to' | 'fendleIds', readonly FendleId[]>,
): FendleId[] {
  if (from.length === 0 || fendleIds.length === 0) return []
  const lost = membersOf(rows, noteId, from).difference(membersOf(rows, noteId, to))
  return fendleIds.filter((id) => !membersOf(rows, noteId, [id]).isDisjointFrom(lost))
}

const AROUND_SQL = Sql`WITH RECURSIVE
  wanted_fendles (id) AS (SELECT value FROM json_each(?)), ${FENDLE_PEOPLE_SQL}`

/** People whose access ended because of a recent deletion. They regain it if the deletion is undone. */
const RETURNING_SQL = Sql`SELECT target AS id, member AS userId FROM shares
  WHERE target ${IS_ONE_OF_SQL} AND ending = 'deleted' AND member IS NOT NULL AND ended_at > ?`

function surroundingsOf(db: Database, change: LibraryChange): Surroundings {
  const fendleIds = JSON.stringify(fendlesNamedBy(change))
  const noteIds = JSON.stringify(change.notes?.map(({ noteId }) => noteId) ?? [])
  const since = Date.now() - UNDO_MS
  const fendles = prepared(
    db,
    Sql`${AROUND_SQL} SELECT DISTINCT id, parent AS parentId, owner AS ownerId FROM above_fendles`,
  ).all(fendleIds) as NestedFendle[]
  const members = prepared(
    db,
    Sql`${AROUND_SQL} SELECT DISTINCT shared AS id, member AS userId FROM fendle_people
    UNION ${RETURNING_SQL} AND kind = 'fendle'`,
  ).all(fendleIds, fendleIds, since) as { id: FendleId; userId: AccountId }[]
  const ofNotes = prepared(
    db,
    Sql`SELECT id, account AS userId FROM items WHERE id ${IS_ONE_OF_SQL}
    UNION SELECT target, member FROM shares
      WHERE kind = 'note' AND state = 'active' AND target ${IS_ONE_OF_SQL}
    UNION ${RETURNING_SQL} AND kind = 'note'`,
  ).all(noteIds, noteIds, noteIds, since) as { id: NoteId; userId: AccountId }[]
  const owners = fendles.map(({ id, ownerId: userId }) => ({ id, userId }))
  const nameless = <One extends { userId: AccountId }>(one: One) => ({ ...one, name: null })
  return {
    parentOf: new Map(fendles.map(({ id, parentId }) => [id, parentId])),
    peopleOfFendle: groupBy([...owners, ...members].map(nameless), ({ id }) => id),
    peopleOfNote: groupBy(ofNotes.map(nameless), ({ id }) => id),
  }
}

/** What is inside these fendles. It stays where it is, but other people may see it when the outer fendles move. */
function insideOf(db: Database, outerIds: readonly FendleId[]): Required<LibraryChange> {
  const inside = prepared(
    db,
    Sql`WITH RECURSIVE inside (id, account, parent) AS (
      SELECT id, account, parent_id FROM categories WHERE id ${IS_ONE_OF_SQL}
      UNION SELECT c.id, c.account, c.parent_id FROM inside JOIN categories c
        ON c.account = inside.account AND c.parent_id = inside.id AND c.deleted_at IS NULL)
    SELECT id, parent AS parentId FROM inside`,
  ).all(JSON.stringify(outerIds)) as NestedFendle[]
  const filings = prepared(
    db,
    Sql`SELECT item_id AS noteId, category_id AS fendleId FROM item_categories
    WHERE deleted_at IS NULL AND item_id IN (
      SELECT f.item_id FROM item_categories f
        JOIN items i ON i.account = f.account AND i.id = f.item_id AND i.deleted_at IS NULL
      WHERE f.deleted_at IS NULL AND f.category_id ${IS_ONE_OF_SQL})`,
  ).all(JSON.stringify(inside.map(({ id }) => id))) as Filing[]
  return {
    notes: [...groupBy(filings, ({ noteId }) => noteId)].map(([noteId, filed]) => {
      const on = filed.map(({ fendleId }) => fendleId)
      return { noteId, before: on, after: on }
    }),
    fendles: inside.map((fendle) => ({ fendleId: fendle.id, before: fendle, after: fendle })),
  }
}
