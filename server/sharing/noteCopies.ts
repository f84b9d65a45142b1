import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import { wavDurationMs } from '@fendles/core/recordings/wavFile'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { note_doc_downloads } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import {
  note_people_actions,
  share_people,
  shared_fendle_links,
  shared_note_access,
  shared_note_copies,
  shared_note_details,
} from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { groupBy } from '@fendles/core/values/groupBy'
import { paths } from '@fendles/core/wire/paths'
import type { SharedOriginal, SharedOriginals } from '@fendles/core/wire/sharedNoteDetails'
import type { StoredFile, StoredFiles } from '../files/storedFiles'
import { accountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { type NotePerson, settleNoteAccess } from './noteAccess'
import { fendleRights, rightsOf } from './rights'
import { settleRows } from './settleRows'
import type { Settling } from './settling'
import { type SharePerson, shownPeople } from './shownPeople'

type SharedNote = StoredRow<typeof shared_note_copies> & {
  /** Everybody but the owner, with what lets them in. */
  people: Map<AccountId, NotePerson[]>
  /** The fendles through which people see it, as far as its owner sees those too. */
  ownersFendles: FendleId[]
  filings: StoredRow<typeof noteFilings>[]
}

// Whole notes have five times as many columns.
const NOTES_SQL = Sql`SELECT id, account AS owner_id, title, content, source, created_at, updated_at
  FROM items WHERE account = ? AND id ${IS_ONE_OF_SQL}`

/** Brings what everybody has of an account's notes in line with the notes themselves. */
export function followNotes(
  settling: Settling,
  files: StoredFiles,
  { owner, noteIds }: { owner: AccountId; noteIds: NoteId[] },
): void {
  const { db } = settling
  const ids = JSON.stringify(noteIds)
  const found = prepared(db, NOTES_SQL).all(owner, ids) as StoredRow<typeof shared_note_copies>[]
  // Members hold rows about notes that aren't theirs.
  if (found.length === 0) return
  const onFendles = Sql`"item_id" ${IS_ONE_OF_SQL} AND "deleted_at" IS NULL AND EXISTS (
    SELECT 1 FROM items AS i WHERE i.account = item_categories.account AND i.id = item_id
      AND i.deleted_at IS NULL)`
  const filings = groupBy(
    accountRows(db, owner).where(noteFilings, onFendles, ids),
    (filing) => filing.item_id,
  )
  // Libraries from before may have notes of one id in two accounts.
  const people = settleNoteAccess(settling, noteIds).filter((person) => person.owner === owner)
  const peopleOf = groupBy(people, ({ note }) => note)
  const shared = found.map((note) => {
    const grants = peopleOf.get(note.id) ?? []
    return {
      ...note,
      people: groupBy(grants, ({ member }) => member),
      ownersFendles: [...fendlesOf(grants)].filter((id) => fendleRights(db, owner, id)),
      filings: filings.get(note.id) ?? [],
    }
  })

  settleSurroundings(settling, shared, owner)
  const originals = new Map<NoteId, SharedOriginals>()
  for (const id of peopleOf.keys()) {
    const found = files.withSoundsOfNotes(owner, [id])
    if (found.length > 0) originals.set(id, originalsOf(id, found))
  }
  for (const [member, grants] of groupBy(people, (person) => person.member)) {
    const seen = new Set(grants.map(({ note }) => note))
    const theirs = shared.filter(({ id }) => seen.has(id))
    settleSurroundings(settling, theirs, member)
    settleCopies(settling, theirs, { member, originals })
  }
}

/** Who else sees the notes, and on which fendles they lie, as far as the account may know. */
function settleSurroundings(
  { db, touched }: Settling,
  shared: readonly SharedNote[],
  account: AccountId,
): void {
  const rows = accountRows(db, account)
  const links = shared.flatMap((note) => {
    const isOwner = account === note.owner_id
    const seen = isOwner ? othersFendles(db, note) : fendlesOf(note.people.get(account))
    const shown = note.filings.filter(({ category_id }) => seen.has(category_id))
    return shown.map(({ category_id, updated_at }) => ({
      id: pairId(note.id, category_id),
      item_id: note.id,
      fendle_id: category_id,
      owner_id: note.owner_id,
      updated_at,
    }))
  })
  const people = shared.flatMap((note) =>
    peopleToName(note, account).map((person) => ({ ...person, note: note.id })),
  )
  const names = namesOf(db, people)
  const named = people.map(({ note, account: id, role }) => ({
    id: pairId(note, id),
    user_id: id,
    name: names.get(id) ?? null,
    role,
    note_id: note,
  }))
  const values = shared.map(({ id }) => id)
  const hasNewLinks = settleRows(rows, shared_fendle_links, { column: 'item_id', values }, links)
  const hasNewPeople = settleRows(rows, share_people, { column: 'note_id', values }, named)
  if (hasNewLinks || hasNewPeople) touched.add(account)
}

function namesOf(db: Database, people: readonly SharePerson[]): Map<AccountId, string> {
  const ids = new Set(people.map(({ account }) => account))
  const shown = ids.size > 0 ? shownPeople(db, [...ids]) : []
  return new Map(shown.map(({ id, name }) => [id, name]))
}

function fendlesOf(grants: readonly NotePerson[] = []): Set<FendleId> {
  return new Set(grants.flatMap(({ fendle }) => fendle ?? []))
}

/** The fendles of others that a note's owner put it on, and still sees. */
function othersFendles(db: Database, { owner_id, filings }: SharedNote): Set<FendleId> {
  const ids = filings.map(({ category_id }) => category_id)
  return new Set(
    ids.filter((id) => {
      const rights = owner_id && fendleRights(db, owner_id, id)
      return rights && rights.role !== 'owner'
    }),
  )
}

/**
 * Those whom the rows of the account's fendles don't name already, and whoever the note was shared
 * with on its own. With thousands of notes on one fendle, that is nobody.
 */
function peopleToName(
  { owner_id: owner, people, ownersFendles }: SharedNote,
  account: AccountId,
): SharePerson[] {
  if (people.size === 0 || !owner) return []
  const seen = fendlesOf(people.get(account))
  const isNamed = (fendle: FendleId) => account === owner || seen.has(fendle)
  const others = [...people].filter(
    ([, grants]) =>
      grants.some(({ fendle }) => fendle === null) ||
      !grants.some(({ fendle }) => fendle && isNamed(fendle)),
  )
  if (others.length === 0 && ownersFendles.some(isNamed)) return []
  return [
    { account: owner, role: 'owner' },
    ...others.map(([member, grants]) => ({
      account: member,
      role: rightsOf(grants)?.role ?? 'reader',
    })),
  ]
}

function settleCopies(
  { db, touched }: Settling,
  shared: readonly SharedNote[],
  { member, originals }: { member: AccountId; originals: Map<NoteId, SharedOriginals> },
): void {
  const rows = accountRows(db, member)
  const values = shared.map(({ id }) => id)
  // A copy counts with any later access, so another role doesn't send it anew.
  const known = [
    ...rows.findAll(shared_note_access, values),
    ...rows.findAll(shared_note_copies, values),
  ]
  const revisions = new Map<string, number | null>(
    known.map((row) => [row.id, row.access_revision]),
  )
  const copies = shared.map(({ people, ownersFendles, filings, ...note }) => ({
    ...note,
    access_revision: revisions.get(note.id) ?? null,
  }))
  // Most notes have no files, and each row takes its time on the way to every member.
  const details = shared
    .filter(({ id }) => originals.has(id))
    .map(({ id, owner_id, created_at }) => ({
      id,
      owner_id,
      access_revision: revisions.get(id) ?? null,
      details: originals.get(id),
      updated_at: created_at,
    }))
  const owner = shared[0]?.owner_id
  const sameAsOwner = owner ? accountRows(db, owner) : rows
  const ofNotes = { column: 'note_id', values } as const
  const isOfNotes = Sql`"note_id" ${IS_ONE_OF_SQL}`
  const ids = JSON.stringify(values)
  const hasChanged = [
    settleRows(rows, shared_note_copies, { column: 'id', values }, copies),
    settleRows(rows, shared_note_details, { column: 'id', values }, details),
    settleRows(
      rows,
      note_people_actions,
      ofNotes,
      sameAsOwner.where(note_people_actions, isOfNotes, ids),
    ),
    settleRows(
      rows,
      note_doc_downloads,
      ofNotes,
      sameAsOwner.where(note_doc_downloads, isOfNotes, ids),
    ),
  ]
  if (hasChanged.includes(true)) touched.add(member)
}

function originalsOf(noteId: NoteId, files: readonly StoredFile[]): SharedOriginals {
  const originalsIn = (kind: keyof SharedOriginals, belongsTo: StoredFile['belongsTo']) =>
    files
      .filter((file) => file.belongsTo === belongsTo)
      .map(({ id, announced, mime, received }): SharedOriginal => {
        const isSound = belongsTo === 'recording' && received !== null
        const seconds = announced?.durationSec ?? null
        return {
          id,
          byteVersion: received?.sha256 ?? null,
          contentUrl: received && paths.note.media(noteId, kind, id),
          filename: announced?.filename ?? null,
          mime,
          byteSize: received?.byteSize ?? null,
          width: announced?.width ?? null,
          height: announced?.height ?? null,
          durationMs: isSound
            ? wavDurationMs(received.byteSize)
            : seconds && Math.round(seconds * 1000),
          inline: announced?.inline,
        }
      })
  return {
    attachments: originalsIn('attachments', 'attachment'),
    recordings: originalsIn('recordings', 'recording'),
  }
}
