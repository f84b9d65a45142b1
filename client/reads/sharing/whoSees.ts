import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { peopleOnce } from '@fendles/core/sharing/people'
import { groupBy } from '@fendles/core/values/groupBy'
import type { SharingPerson } from '@fendles/core/wire/sharing'
import type { LibraryReader } from '../../database/port'
import type { FendleScope } from '../fendlePage'
import { JSON_LIST_SQL, readOnce } from '../makeRead'
import { peopleById, peopleOfNoteRead, viewersOfFendlesRead } from './people'
import { FENDLES_INSIDE_SQL } from './sharedCopies'

/** The fendles of a note before and after a change. */
export type PlaceChange = {
  noteId: NoteId
  before: readonly FendleId[]
  after: readonly FendleId[]
}

/** Somebody for whom a change shows or hides notes, and how many. */
type SeenNotes = SharingPerson & { notes: number }

type SightChange = { gained: SeenNotes[]; lost: SeenNotes[] }

/**
 * Who sees notes only since a change, and who sees them no more. The notes' writers, the person
 * themselves, and those with whom a note is shared by itself see it before and after.
 */
export async function readSightChange(
  db: LibraryReader,
  { me, changes }: { me: AccountId; changes: readonly PlaceChange[] },
): Promise<SightChange> {
  const fendleIds = new Set(changes.flatMap(({ before, after }) => [...before, ...after]))
  const viewers = peopleById(await readOnce(db, viewersOfFendlesRead([...fendleIds])))
  if (viewers.size === 0) return { gained: [], lost: [] }
  const seeAnyway = await readWhoSeesAnyway(
    db,
    changes.map(({ noteId }) => noteId),
  )
  const gained = new Map<AccountId, SeenNotes>()
  const lost = new Map<AccountId, SeenNotes>()
  for (const { noteId, before, after } of changes) {
    const [saw, see] = [before, after].map(
      (ids) => new Map(ids.flatMap((id) => viewers.get(id) ?? []).map((one) => [one.userId, one])),
    )
    const others = new Set([me, ...(seeAnyway.get(noteId) ?? [])])
    for (const [people, had, counts] of [
      [see, saw, gained],
      [saw, see, lost],
    ] as const) {
      for (const [userId, person] of people ?? []) {
        if (others.has(userId) || had?.has(userId)) continue
        const notes = (counts.get(userId)?.notes ?? 0) + 1
        counts.set(userId, { ...person, notes })
      }
    }
  }
  return { gained: [...gained.values()], lost: [...lost.values()] }
}

/** Notes that shall go onto some fendles, and off others. */
export type PlannedFiling = {
  /** A new one may not be saved yet. */
  noteIds: readonly NoteId[]
  added: readonly FendleId[]
  leaving: readonly FendleScope[]
}

/** The same before it is done. */
export async function readSightAhead(
  db: LibraryReader,
  { me, noteIds, added, leaving }: PlannedFiling & { me: AccountId },
): Promise<SightChange> {
  const left = new Set<FendleId>()
  for (const { fendleId, onlyHere } of leaving) {
    const inside = onlyHere ? [] : await readFendlesInside(db, fendleId)
    for (const id of [fendleId, ...inside]) left.add(id)
  }
  const filings = await readFilings(db, noteIds)
  const changes = filings.map((filing) => ({
    ...filing,
    after: [...filing.before.filter((id) => !left.has(id)), ...added],
  }))
  return readSightChange(db, { me, changes })
}

async function readFendlesInside(db: LibraryReader, fendleId: FendleId): Promise<FendleId[]> {
  const sql = Sql`WITH RECURSIVE ${FENDLES_INSIDE_SQL} SELECT id FROM inside`
  return (await db.getAll<{ id: FendleId }>(sql, [fendleId])).map(({ id }) => id)
}

/**
 * Who would read words of one of two notes only once the second is put into the first, which then
 * also goes on the fendles that the person chose for the second.
 */
export async function readWhoGainsByMerge(
  db: LibraryReader,
  { me, keptId, foldedId }: { me: AccountId; keptId: NoteId; foldedId: NoteId },
): Promise<SharingPerson[]> {
  const filings = await readFilings(db, [keptId])
  const joined = await db.getAll<{ id: FendleId }>(
    Sql`SELECT category_id AS id FROM item_categories
    WHERE item_id = ? AND deleted_at IS NULL AND assigned_by IS NOT 'llm'`,
    [foldedId],
  )
  const changes = filings.map((filing) => ({
    ...filing,
    after: [...filing.before, ...joined.map(({ id }) => id)],
  }))
  const { gained } = await readSightChange(db, { me, changes })
  const [seeKept, seeFolded] = await Promise.all(
    [keptId, foldedId].map((id) => readOnce(db, peopleOfNoteRead(id))),
  )
  const known = new Set([me, ...(seeFolded ?? []).map(({ userId }) => userId)])
  return peopleOnce([...gained, ...(seeKept ?? []).filter(({ userId }) => !known.has(userId))])
}

/** Whoever would see a fendle newly, or no more, if it moved into another one, or to the top. */
export async function readWhoSeesMovedFendle(
  db: LibraryReader,
  move: { me: AccountId; fendleId: FendleId; intoId: FendleId | null },
): Promise<{ gained: SharingPerson[]; lost: SharingPerson[] }> {
  const { me, fendleId, intoId } = move
  const fendle = await db.get<{ parentId: FendleId | null }>(
    Sql`SELECT parent_id AS parentId FROM categories WHERE id = ?`,
    [fendleId],
  )
  const parents = [fendle?.parentId ?? null, intoId]
  const known = parents.filter((id) => id !== null)
  const viewers = peopleById(await readOnce(db, viewersOfFendlesRead(known)))
  const own = await db.getAll<{ userId: AccountId }>(
    Sql`SELECT user_id AS userId FROM share_people WHERE fendle_id = ?`,
    [fendleId],
  )
  const [above, into] = parents.map((id) => (id === null ? [] : (viewers.get(id) ?? [])))
  const anyway = new Set([me, ...own.map(({ userId }) => userId)])
  const onlyIn = (people: SharingPerson[] = [], others: SharingPerson[] = []) =>
    people.filter(
      ({ userId }) => !anyway.has(userId) && !others.some((other) => other.userId === userId),
    )
  return { gained: onlyIn(into, above), lost: onlyIn(above, into) }
}

/** Where notes are, own ones and those of others. */
async function readFilings(
  db: LibraryReader,
  noteIds: readonly NoteId[],
): Promise<{ noteId: NoteId; before: FendleId[] }[]> {
  const filings = await db.getAll<{ noteId: NoteId; fendleId: FendleId }>(
    Sql`SELECT item_id AS noteId, category_id AS fendleId FROM item_categories
      WHERE deleted_at IS NULL AND item_id IN (SELECT value FROM json_each(?1))
    UNION SELECT item_id, fendle_id FROM shared_fendle_links
      WHERE item_id IN (SELECT value FROM json_each(?1))`,
    [JSON.stringify(noteIds)],
  )
  const byNote = groupBy(filings, ({ noteId }) => noteId)
  return noteIds.map((noteId) => ({
    noteId,
    before: (byNote.get(noteId) ?? []).map(({ fendleId }) => fendleId),
  }))
}

/** The writers of notes, and those with whom they are shared by themselves. */
async function readWhoSeesAnyway(
  db: LibraryReader,
  noteIds: readonly NoteId[],
): Promise<Map<NoteId, AccountId[]>> {
  const rows = await db.getAll<{ noteId: NoteId; userId: AccountId }>(
    Sql`SELECT note_id AS noteId, user_id AS userId FROM share_people WHERE note_id IN ${JSON_LIST_SQL}
    UNION ALL SELECT id, owner_id FROM shared_note_access WHERE id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(noteIds), JSON.stringify(noteIds)],
  )
  return new Map(
    [...groupBy(rows, ({ noteId }) => noteId)].map(([noteId, seen]) => [
      noteId,
      seen.map(({ userId }) => userId),
    ]),
  )
}
