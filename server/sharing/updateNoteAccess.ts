import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import { note_doc_downloads, note_looks } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import {
  ended_shares,
  note_people_actions,
  share_people,
  shared_fendle_links,
  shared_note_access,
  shared_note_copies,
  shared_note_details,
} from '@fendles/core/schema/sharingTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { groupBy } from '@fendles/core/values/groupBy'
import { type AccountRows, accountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { type Grant, NOTE_PEOPLE_SQL, rightsOf } from './rights'
import { nextRevision, sharesWhere } from './shares'
import type { SharingUpdate } from './sharingUpdate'
import { shownPeople } from './shownPeople'

/** Somebody who has access to a note. `fendle` is null if the note itself is shared with them. */
export type NotePerson = Grant & { note: NoteId; member: AccountId; fendle: FendleId | null }

type NoteAccess = Pick<
  StoredRow<typeof shared_note_access>,
  'id' | 'note_id' | 'owner_id' | 'role' | 'grant_ids'
>

const PEOPLE_SQL = Sql`WITH RECURSIVE ${NOTE_PEOPLE_SQL} SELECT * FROM note_people`

const ACCESS_SQL = Sql`SELECT account, id, note_id, owner_id, role, grant_ids FROM shared_note_access WHERE id ${IS_ONE_OF_SQL}`

const COUNT_SQL = Sql`WITH RECURSIVE ${NOTE_PEOPLE_SQL} SELECT (SELECT count(*) FROM note_people)
  + (SELECT count(*) FROM shared_note_access WHERE id ${IS_ONE_OF_SQL}) AS count`

const MAX_PEOPLE_AT_ONCE = 100

/**
 * Whether updating these notes would affect too many people for one transaction. Always false for
 * a single note, because its update can't be split.
 */
export function haveManyMembers(db: Database, noteIds: readonly NoteId[]): boolean {
  const ids = JSON.stringify(noteIds)
  return (
    noteIds.length > 1 && Number(prepared(db, COUNT_SQL).get(ids, ids)?.count) > MAX_PEOPLE_AT_ONCE
  )
}

/** Updates the access rows of these notes, and returns the notes' members. */
export function updateNoteAccess(update: SharingUpdate, noteIds: readonly NoteId[]): NotePerson[] {
  const { db, touched } = update
  const ids = JSON.stringify(noteIds)
  const people = prepared(db, PEOPLE_SQL).all(ids) as NotePerson[]
  const stored = prepared(db, ACCESS_SQL).all(ids) as (NoteAccess & { account: AccountId })[]
  const storedOf = groupBy(stored, ({ account }) => account)
  const peopleOf = groupBy(people, ({ member }) => member)
  let revision = 0
  for (const account of new Set([...storedOf.keys(), ...peopleOf.keys()])) {
    const rows = accountRows(db, account)
    const unmatched = new Map(storedOf.get(account)?.map((row) => [row.id, row]))
    const changed = [...groupBy(peopleOf.get(account) ?? [], ({ note }) => note)].flatMap(
      ([id, grants]) => {
        const rights = rightsOf(grants)
        const row = unmatched.get(id)
        unmatched.delete(id)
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
    if (unmatched.size > 0) endAccess(update, account, [...unmatched.values()])
    if (changed.length > 0 || unmatched.size > 0) touched.add(account)
  }
  return people
}

/**
 * Gives the account's access to other people's notes a new revision. If the server was restored from a backup, the
 * account's devices may know a later access to the same notes, and would ignore the restored one.
 */
export function renewNoteAccess({ db, account }: AccountRows): void {
  const sql = Sql`UPDATE shared_note_access SET access_revision = ? WHERE account = ?`
  prepared(db, sql).run(nextRevision(db), account)
}

function endAccess({ db, now }: SharingUpdate, account: AccountId, ended: NoteAccess[]): void {
  const ids = ended.map(({ note_id }) => note_id)
  const sql = Sql`DELETE FROM shared_note_access WHERE account = ? AND id ${IS_ONE_OF_SQL}`
  prepared(db, sql).run(account, JSON.stringify(ids))
  removeCopies(db, account, ids)

  // Members are only told about notes that were shared directly. If a fendle is no longer shared, they are told once,
  // not for each of its notes.
  const grantsOf = new Map(ended.map(({ id, grant_ids }) => [id, grant_ids]))
  const isEndedNoteShare = Sql`member = ? AND kind = 'note' AND ending IS NOT NULL`
  for (const { id, target, ending, account: owner } of sharesWhere(db, isEndedNoteShare, account)) {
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

const COPIED = [
  [shared_note_copies, 'id'],
  [shared_note_details, 'id'],
  [share_people, 'note_id'],
  [shared_fendle_links, 'item_id'],
  [note_doc_downloads, 'note_id'],
  [note_people_actions, 'note_id'],
  [note_looks, 'id'],
] as const

const NOT_OWNED_SQL = Sql`SELECT value AS id FROM json_each(?2) AS ended
  WHERE NOT EXISTS (SELECT 1 FROM items WHERE account = ?1 AND id = ended.value)`

/** Deletes an account's copies of other people's notes that it can no longer access. */
function removeCopies(db: Database, account: AccountId, noteIds: readonly NoteId[]): void {
  const ended = prepared(db, NOT_OWNED_SQL).all(account, JSON.stringify(noteIds))
  const ids = JSON.stringify(ended.map(({ id }) => id))
  for (const [{ name }, column] of COPIED) {
    const sql = Sql`DELETE FROM ${quoteIdent(name)}
      WHERE account = ? AND ${quoteIdent(column)} ${IS_ONE_OF_SQL}`
    prepared(db, sql).run(account, ids)
  }
}
