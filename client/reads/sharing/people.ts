import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { dedupePeople, type SharingPerson, type Viewer } from '@fendles/core/sharing/people'
import { groupBy } from '@fendles/core/values/groupBy'
import { makeRead, type Read } from '../makeRead'
import { FENDLES_OF_NOTE_SQL, fendlesAboveSql } from './sharedCopies'

type PersonOf<Id> = SharingPerson & { id: Id }
type ViewerOf<Id> = Viewer & { id: Id }

const PERSON_SQL = Sql`p.user_id AS userId, p.name, p.role`
const ORDER_SQL = Sql`ORDER BY role <> 'owner', name, userId`
/** People can have several rows: first the one for direct access, then one for each fendle that gives them access. */
const ORDER_WITH_ACCESS_SQL = Sql`${ORDER_SQL}, byId IS NOT NULL, byName, byId`

const ABOVE_NAME_SQL = Sql`ifnull((SELECT name FROM categories WHERE id = above.id),
  (SELECT name FROM shared_fendle_copies WHERE fendle_id = above.id))`

/** The person who wrote the note counts as its owner, no matter who owns the fendles it is on. */
export function peopleOfNoteRead(noteId: NoteId): Read<Viewer> {
  return makeRead(
    Sql`WITH RECURSIVE ${fendlesAboveSql(FENDLES_OF_NOTE_SQL)},
      writer (id) AS (SELECT user_id FROM items WHERE id = ?1
        UNION SELECT owner_id FROM shared_note_access WHERE id = ?1)
    SELECT * FROM (SELECT ${PERSON_SQL}, NULL AS byId, NULL AS byName
      FROM share_people p WHERE p.note_id = ?1
    UNION SELECT p.user_id, p.name, CASE
        WHEN p.user_id IN (SELECT id FROM writer) THEN 'owner'
        WHEN p.role = 'owner' THEN 'editor' ELSE p.role END, above.id, ${ABOVE_NAME_SQL}
      FROM above JOIN share_people p ON p.fendle_id = above.id)
    ${ORDER_WITH_ACCESS_SQL}`,
    [noteId],
  )
}

/** Includes people who only have access through a parent fendle. */
export function viewersOfFendlesRead(fendleIds: readonly FendleId[]): Read<ViewerOf<FendleId>> {
  return makeRead(
    Sql`WITH RECURSIVE ${fendlesAboveSql(Sql`SELECT value AS id FROM json_each(?)`)}
    SELECT above.fendle AS id, ${PERSON_SQL}, nullif(above.id, above.fendle) AS byId,
      iif(above.id = above.fendle, NULL, ${ABOVE_NAME_SQL}) AS byName
      FROM above JOIN share_people p ON p.fendle_id = above.id
    ${ORDER_WITH_ACCESS_SQL}`,
    [JSON.stringify(fendleIds)],
  )
}

/** Only fendles that are shared directly, not through a parent fendle. */
export function peopleOfAllFendlesRead(): Read<PersonOf<FendleId>> {
  return makeRead(
    Sql`SELECT p.fendle_id AS id, ${PERSON_SQL} FROM share_people p WHERE p.fendle_id IS NOT NULL
    ${ORDER_SQL}`,
  )
}

/** Leaves out people who only have access through a fendle that the signed-in person can see. */
export function peopleOfAllNotesRead(): Read<PersonOf<NoteId>> {
  return makeRead(
    Sql`SELECT p.note_id AS id, ${PERSON_SQL} FROM share_people p WHERE p.note_id IS NOT NULL
    ${ORDER_SQL}`,
  )
}

/** Returns a row if the note or fendle is the person's own. */
export function ownRead(id: NoteId | FendleId): Read<{ id: string }> {
  return makeRead(
    Sql`SELECT id FROM items WHERE id = ?1 UNION ALL SELECT id FROM categories WHERE id = ?1`,
    [id],
  )
}

/** Everyone on any shared note or fendle, including the signed-in person. */
export function everybodyRead(): Read<{ userId: AccountId }> {
  return makeRead(Sql`SELECT DISTINCT user_id AS userId FROM share_people`)
}

export function peopleById<Id>(rows: readonly PersonOf<Id>[]): Map<Id, SharingPerson[]> {
  return new Map(
    [...groupBy(rows, ({ id }) => id)].map(([id, people]) => [id, dedupePeople(people)]),
  )
}

export function peopleExcept(
  me: AccountId | null,
  people: readonly SharingPerson[],
): SharingPerson[] {
  return people.filter(({ userId }) => userId !== me)
}
