import type { DatabaseSync } from 'node:sqlite'
import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { ended_shares, shared_note_access } from '@fendles/core/schema/sharingTables'
import { groupBy } from '@fendles/core/values/groupBy'
import { accountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import { prepared } from '../storage/prepared'
import { type Grant, NOTE_PEOPLE_SQL, rightsOf } from './rights'
import type { Settling } from './settling'
import { nextRevision, sharesWhere } from './shares'
import { shownPeople } from './shownPeople'

/** Somebody let into a note, by a share of it or of the fendle that is named. */
export type NotePerson = Grant & { note: NoteId; member: AccountId; fendle: FendleId | null }

type NoteAccess = Pick<
  StoredRow<typeof shared_note_access>,
  'id' | 'owner_id' | 'role' | 'grant_ids'
>

const PEOPLE_SQL = `WITH RECURSIVE ${NOTE_PEOPLE_SQL} SELECT * FROM note_people`

const ACCESS_SQL = `SELECT account, id, owner_id, role, grant_ids FROM shared_note_access WHERE id ${IS_ONE_OF_SQL}`

/** An access that ended leaves copies behind, which go a little later. */
export function createEndedCopies(db: DatabaseSync): void {
  db.exec(`
    CREATE INDEX IF NOT EXISTS shared_note_access_of_all ON shared_note_access (id);
    CREATE TABLE IF NOT EXISTS ended_note_copies (
      account TEXT NOT NULL, id TEXT NOT NULL, PRIMARY KEY (account, id)
    ) STRICT, WITHOUT ROWID`)
}

/**
 * Writes down who may do what with some notes. These rows come first on every device, and what it
 * holds of somebody else's note counts only with them. Gives the people of each note.
 */
export function settleNoteAccess(settling: Settling, noteIds: readonly NoteId[]): NotePerson[] {
  const { db, touched } = settling
  const ids = JSON.stringify(noteIds)
  const people = prepared(db, PEOPLE_SQL).all(ids) as NotePerson[]
  const known = prepared(db, ACCESS_SQL).all(ids) as (NoteAccess & { account: AccountId })[]
  const knownOf = groupBy(known, ({ account }) => account)
  const peopleOf = groupBy(people, ({ member }) => member)
  let revision = 0
  for (const account of new Set([...knownOf.keys(), ...peopleOf.keys()])) {
    const rows = accountRows(db, account)
    const before = new Map(knownOf.get(account)?.map((row) => [row.id, row]))
    const changed = [...groupBy(peopleOf.get(account) ?? [], ({ note }) => note)].flatMap(
      ([id, grants]) => {
        const rights = rightsOf(grants)
        const row = before.get(id)
        before.delete(id)
        const grantIds = JSON.stringify(rights?.grantIds)
        const isSame =
          row?.role === rights?.role &&
          row?.owner_id === rights?.ownerId &&
          row?.grant_ids === grantIds
        if (isSame || !rights) return []
        revision ||= nextRevision(db)
        return {
          id,
          note_id: id,
          user_id: account,
          owner_id: rights.ownerId,
          role: rights.role,
          access_revision: revision,
          grant_ids: grantIds,
        }
      },
    )
    rows.saveAll(shared_note_access, changed)
    for (const { id } of changed) rows.remove(ended_shares, id)
    if (before.size > 0) endAccess(settling, account, [...before.values()])
    if (changed.length > 0 || before.size > 0) touched.add(account)
  }
  return people
}

const ON_FENDLES_SQL = `SELECT id, grant_ids, (
    EXISTS (SELECT 1 FROM item_categories AS f
      WHERE f.account = a.owner_id AND f.item_id = a.id AND f.deleted_at IS NULL
        AND f.category_id NOT ${IS_ONE_OF_SQL})
    OR EXISTS (SELECT 1 FROM shares WHERE target = a.id AND member = a.account)
  ) AS isElsewhere
  FROM shared_note_access AS a
  WHERE account = ? AND id IN (SELECT item_id FROM item_categories WHERE category_id ${IS_ONE_OF_SQL})`

const STILL_SEEN_SQL = `WITH RECURSIVE ${NOTE_PEOPLE_SQL}
  SELECT DISTINCT note FROM note_people WHERE member = ?`

/**
 * Ends an account's access to the notes on fendles that it lost, but for those that it sees in another
 * way, which it gives. Thousands may go at once while everybody else waits, so only the few that are
 * anywhere else are looked at closely, and nobody else's access is.
 */
export function endAccessOn(
  settling: Settling,
  account: AccountId,
  fendleIds: readonly FendleId[],
): NoteId[] {
  const { db, touched } = settling
  const lost = JSON.stringify(fendleIds)
  const seen = prepared(db, ON_FENDLES_SQL).all(lost, account, lost) as (Ended & {
    isElsewhere: 0 | 1
  })[]
  const elsewhere = seen.filter(({ isElsewhere }) => isElsewhere).map(({ id }) => id)
  const found = prepared(db, STILL_SEEN_SQL).all(JSON.stringify(elsewhere), account)
  const still = (found as { note: NoteId }[]).map(({ note }) => note)
  const stays = new Set<string>(still)
  endAccess(
    settling,
    account,
    seen.filter(({ id }) => !stays.has(id)),
  )
  touched.add(account)
  return still
}

type Ended = Pick<NoteAccess, 'id' | 'grant_ids'>

function endAccess({ db, now }: Settling, account: AccountId, ended: Ended[]): void {
  const ids = JSON.stringify(ended.map(({ id }) => id))
  const these = `account = ? AND id ${IS_ONE_OF_SQL}`
  prepared(db, `DELETE FROM shared_note_access WHERE ${these}`).run(account, ids)
  const later = `INSERT INTO ended_note_copies SELECT ?, value FROM json_each(?)
    WHERE true ON CONFLICT DO NOTHING`
  prepared(db, later).run(account, ids)

  // One that was only on a shared fendle goes without a word, as one of many.
  const grantsOf = new Map(ended.map(({ id, grant_ids }) => [id, grant_ids]))
  const own = "member = ? AND kind = 'note' AND ending IS NOT NULL"
  for (const { id, target, ending, account: owner } of sharesWhere(db, own, account)) {
    if (!grantsOf.get(target)?.includes(id)) continue
    const [{ name: ownerName } = { name: null }] = shownPeople(db, [owner])
    accountRows(db, account).save(ended_shares, {
      id: target,
      kind: 'note',
      owner_id: owner,
      owner_name: ownerName,
      reason: ending ?? 'stopped',
      ended_at: now,
    })
  }
}
