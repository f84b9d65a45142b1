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
import { notesBehind, writeLatestText } from '../notes/latestCopies'
import { accountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { replaceRows } from './replaceRows'
import { fendleRights, rightsOf } from './rights'
import type { SharingUpdate } from './sharingUpdate'
import { type SharePerson, shownPeople } from './shownPeople'
import { type NotePerson, updateNoteAccess } from './updateNoteAccess'

type SharedNote = StoredRow<typeof shared_note_copies> & {
  /** Everybody with access except the owner, and through which shares they have it. */
  people: Map<AccountId, NotePerson[]>
  /** The shared fendles that the note is on, except those that its owner can no longer see. */
  fendlesOwnerSees: FendleId[]
  filings: StoredRow<typeof noteFilings>[]
}

// Reads only the needed columns, because notes have five times as many.
const NOTES_SQL = Sql`SELECT id, account AS owner_id, title, content, source, created_at, updated_at
  FROM items WHERE account = ? AND id ${IS_ONE_OF_SQL}`

export function updateNoteCopies(
  update: SharingUpdate,
  files: StoredFiles,
  { owner, noteIds }: { owner: AccountId; noteIds: NoteId[] },
): void {
  const { db } = update
  const ids = JSON.stringify(noteIds)
  const readNotes = () =>
    prepared(db, NOTES_SQL).all(owner, ids) as StoredRow<typeof shared_note_copies>[]
  let noteRows = readNotes()
  // A change to a member's copy also leads here, with the member as `owner`. Copies need no update.
  if (noteRows.length === 0) return
  const onFendles = Sql`"item_id" ${IS_ONE_OF_SQL} AND "deleted_at" IS NULL AND EXISTS (
    SELECT 1 FROM items AS i WHERE i.account = item_categories.account AND i.id = item_id
      AND i.deleted_at IS NULL)`
  const filings = groupBy(
    accountRows(db, owner).where(noteFilings, onFendles, ids),
    (filing) => filing.item_id,
  )
  // Old notes of different accounts may have the same id. Only the people of this owner's notes are needed.
  const people = updateNoteAccess(update, noteIds).filter((person) => person.owner === owner)
  const peopleOf = groupBy(people, ({ note }) => note)
  // A note's row can still contain text that was deleted before the note was shared. The row is updated first, so that
  // new people never receive that text.
  const newlyShown = notesBehind(accountRows(db, owner), noteIds).filter((id) =>
    peopleOf.get(id)?.some(({ member }) => !accountRows(db, member).find(shared_note_copies, id)),
  )
  for (const id of newlyShown) writeLatestText(accountRows(db, owner), id, update.now)
  if (newlyShown.length > 0) noteRows = readNotes()
  const shared = noteRows.map((note) => {
    const grants = peopleOf.get(note.id) ?? []
    return {
      ...note,
      people: groupBy(grants, ({ member }) => member),
      fendlesOwnerSees: [...fendlesOf(grants)].filter((id) => fendleRights(db, owner, id)),
      filings: filings.get(note.id) ?? [],
    }
  })

  updatePeopleAndLinks(update, shared, owner)
  const originals = new Map<NoteId, SharedOriginals>()
  for (const id of peopleOf.keys()) {
    const found = files.filesAndRecordingsOf(owner, [id])
    if (found.length > 0) originals.set(id, originalsOf(id, found))
  }
  for (const [member, grants] of groupBy(people, (person) => person.member)) {
    const visible = new Set(grants.map(({ note }) => note))
    const theirs = shared.filter(({ id }) => visible.has(id))
    updatePeopleAndLinks(update, theirs, member)
    updateMemberCopies(update, theirs, { member, originals })
  }
}

function updatePeopleAndLinks(
  { db, touched }: SharingUpdate,
  shared: readonly SharedNote[],
  account: AccountId,
): void {
  const rows = accountRows(db, account)
  const links = shared.flatMap((note) => {
    const isOwner = account === note.owner_id
    const fendles = isOwner ? othersFendles(db, note) : fendlesOf(note.people.get(account))
    const filings = note.filings.filter(({ category_id }) => fendles.has(category_id))
    return filings.map(({ category_id, updated_at }) => ({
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
  const hasNewLinks = replaceRows(rows, shared_fendle_links, { column: 'item_id', values }, links)
  const hasNewPeople = replaceRows(rows, share_people, { column: 'note_id', values }, named)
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

/** Other people's fendles that contain the note and that the note's owner can still see. */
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
 * The people to list for a single note. People who only see it through a fendle are usually listed with the fendle, so
 * that thousands of notes on it need no lists of their own.
 */
function peopleToName(
  { owner_id: owner, people, fendlesOwnerSees }: SharedNote,
  account: AccountId,
): SharePerson[] {
  if (people.size === 0 || !owner) return []
  const visible = fendlesOf(people.get(account))
  const hasPeopleList = (fendle: FendleId) => account === owner || visible.has(fendle)
  const others = [...people].filter(
    ([, grants]) =>
      grants.some(({ fendle }) => fendle === null) ||
      !grants.some(({ fendle }) => fendle && hasPeopleList(fendle)),
  )
  if (others.length === 0 && fendlesOwnerSees.some(hasPeopleList)) return []
  return [
    { account: owner, role: 'owner' },
    ...others.map(([member, grants]) => ({
      account: member,
      role: rightsOf(grants)?.role ?? 'reader',
    })),
  ]
}

function updateMemberCopies(
  { db, touched }: SharingUpdate,
  shared: readonly SharedNote[],
  { member, originals }: { member: AccountId; originals: Map<NoteId, SharedOriginals> },
): void {
  const rows = accountRows(db, member)
  const values = shared.map(({ id }) => id)
  // Existing copies keep their revision, so that they aren't all sent again when the member's role changes.
  const existing = [
    ...rows.findAll(shared_note_access, values),
    ...rows.findAll(shared_note_copies, values),
  ]
  const revisions = new Map<string, number | null>(
    existing.map((row) => [row.id, row.access_revision]),
  )
  const copies = shared.map(({ people, fendlesOwnerSees, filings, ...note }) => ({
    ...note,
    access_revision: revisions.get(note.id) ?? null,
  }))
  // Only for notes with files, because each row has to be sent to every member.
  const details = shared
    .filter(({ id }) => originals.has(id))
    .map(({ id, owner_id, created_at }) => ({
      id,
      owner_id,
      access_revision: revisions.get(id) ?? null,
      details: originals.get(id),
      // Devices use this as the date of the note's files.
      updated_at: created_at,
    }))
  const owner = shared[0]?.owner_id
  const ownerRows = owner ? accountRows(db, owner) : rows
  const ofNotes = { column: 'note_id', values } as const
  const isOfNotes = Sql`"note_id" ${IS_ONE_OF_SQL}`
  const ids = JSON.stringify(values)
  const hasChanged = [
    replaceRows(rows, shared_note_copies, { column: 'id', values }, copies),
    replaceRows(rows, shared_note_details, { column: 'id', values }, details),
    replaceRows(
      rows,
      note_people_actions,
      ofNotes,
      ownerRows.where(note_people_actions, isOfNotes, ids),
    ),
    replaceRows(
      rows,
      note_doc_downloads,
      ofNotes,
      ownerRows.where(note_doc_downloads, isOfNotes, ids),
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
