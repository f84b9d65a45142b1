import { FENDLES_INSIDE_SQL } from '@fendles/core/fendles/notesOnFendles'
import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import {
  type AccessChange,
  fendlesNamedBy,
  findAccessChange,
  type LibraryChange,
  type Surroundings,
} from '@fendles/core/sharing/accessChange'
import { groupBy } from '@fendles/core/values/groupBy'
import type { LibraryReader } from '../../database/port'
import { JSON_LIST_SQL } from '../makeRead'
import { readFilings } from './libraryChanges'
import { fendlesAboveSql } from './sharedCopies'

type Person = { userId: AccountId; name: string | null }
type ParentRow = { id: FendleId; parentId: FendleId | null }

/** Who gains or loses access through a change, as far as this device knows. */
export function readAccessChange(
  db: LibraryReader,
  { me, change }: { me: AccountId; change: LibraryChange },
): Promise<AccessChange> {
  return findAccessChange(change, {
    me,
    shares: async () => (await db.get(Sql`SELECT 1 FROM share_people LIMIT 1`)) !== null,
    around: (part) => readSurroundings(db, part),
    inside: (fendleIds) => readInside(db, fendleIds),
  })
}

/** Includes people who have access through a parent fendle. Empty if the fendle isn't shared. */
export async function readPeopleOnFendle(
  db: LibraryReader,
  fendleId: FendleId,
): Promise<AccountId[]> {
  const people = await db.getAll<{ userId: AccountId }>(
    Sql`WITH RECURSIVE ${fendlesAboveSql(Sql`SELECT ? AS id`)} SELECT DISTINCT user_id AS userId
    FROM share_people WHERE fendle_id IN (SELECT id FROM above)`,
    [fendleId],
  )
  return people.map(({ userId }) => userId)
}

/** Everybody who can see one of the notes or fendles of a change, before or after it. */
export async function readPeopleAround(
  db: LibraryReader,
  change: LibraryChange,
): Promise<AccountId[]> {
  const { peopleOfFendle, peopleOfNote } = await readSurroundings(db, change)
  const people = [...peopleOfFendle.values(), ...peopleOfNote.values()].flat()
  return [...new Set(people.map(({ userId }) => userId))]
}

async function readInside(
  db: LibraryReader,
  outerIds: readonly FendleId[],
): Promise<Required<LibraryChange>> {
  const parents = new Map<FendleId, ParentRow>()
  for (const outerId of outerIds) {
    const inside = Sql`WITH RECURSIVE ${FENDLES_INSIDE_SQL} ${parentsSql(Sql`inside`)}`
    for (const row of await db.getAll<ParentRow>(inside, [outerId])) parents.set(row.id, row)
  }
  const fendleIds = JSON.stringify([...parents.keys()])
  const notes = await db.getAll<{ id: NoteId }>(
    Sql`SELECT ic.item_id AS id FROM item_categories ic JOIN items i ON i.id = ic.item_id
      WHERE ic.deleted_at IS NULL AND i.deleted_at IS NULL AND ic.category_id IN ${JSON_LIST_SQL}
    UNION SELECT item_id FROM shared_fendle_links
      WHERE item_id NOT IN (SELECT id FROM items) AND fendle_id IN ${JSON_LIST_SQL}`,
    [fendleIds, fendleIds],
  )
  const filings = await readFilings(
    db,
    notes.map(({ id }) => id),
  )
  // These notes and fendles stay where they are, so `before` and `after` are the same.
  return {
    notes: filings.map(({ noteId, on }) => ({ noteId, before: on, after: on })),
    fendles: [...parents.values()].map((row) => ({
      fendleId: row.id,
      before: row,
      after: row,
    })),
  }
}

async function readSurroundings(db: LibraryReader, change: LibraryChange): Promise<Surroundings> {
  const fendleIds = JSON.stringify(fendlesNamedBy(change))
  const noteIds = JSON.stringify(
    (change.notes ?? []).flatMap(({ noteId, joins }) => [noteId, joins ?? noteId]),
  )
  const above = Sql`WITH RECURSIVE ${fendlesAboveSql(Sql`SELECT value AS id FROM json_each(?)`)}`
  const parents = await db.getAll<ParentRow>(
    Sql`${above} ${parentsSql(Sql`(SELECT id FROM above)`)}`,
    [fendleIds],
  )
  const ofFendles = await db.getAll<Person & { fendleId: FendleId }>(
    Sql`${above} SELECT fendle_id AS fendleId, user_id AS userId, name FROM share_people
    WHERE fendle_id IN (SELECT id FROM above) ORDER BY name, user_id`,
    [fendleIds],
  )
  const ofNotes = await db.getAll<Person & { noteId: NoteId }>(
    Sql`SELECT note_id AS noteId, user_id AS userId, name FROM share_people
      WHERE note_id IN ${JSON_LIST_SQL}
    UNION ALL SELECT id, owner_id, NULL FROM shared_note_access WHERE id IN ${JSON_LIST_SQL}`,
    [noteIds, noteIds],
  )
  return {
    parentOf: new Map(parents.map(({ id, parentId }) => [id, parentId])),
    peopleOfFendle: groupBy(ofFendles, ({ fendleId }) => fendleId),
    peopleOfNote: groupBy(ofNotes, ({ noteId }) => noteId),
  }
}

/**
 * A fendle can have several rows, one for each share that includes it. Rows with a parent come
 * last, so that they win when a `Map` is made from the rows.
 */
function parentsSql(ids: Sql): Sql {
  return Sql`SELECT id, parent_id AS parentId FROM categories WHERE id IN ${ids}
    UNION SELECT fendle_id, parent_id FROM shared_fendle_copies WHERE fendle_id IN ${ids}
    ORDER BY parentId`
}
