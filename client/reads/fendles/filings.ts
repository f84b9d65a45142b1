import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../../database/port'
import { JSON_LIST_SQL, makeRead, type Read, readOnce } from '../makeRead'

// Which notes and things are on which fendles, in the order they were filed.

export type NoteFiling = { noteId: NoteId; fendleId: FendleId }
type ThingFiling = { thingId: ThingId; fendleId: FendleId }

export function noteFendleIdsRead(noteIds: readonly NoteId[]): Read<NoteFiling> {
  return makeRead(noteFilingsSql(Sql`AND ic.item_id IN ${JSON_LIST_SQL}`), [
    JSON.stringify(noteIds),
  ])
}

/** Empty if the note is on none of these fendles. */
export function noteOnFendlesRead(
  noteId: NoteId,
  fendleIds: readonly FendleId[],
): Read<NoteFiling> {
  return makeRead(noteFilingsSql(Sql`AND ic.item_id = ? AND ic.category_id IN ${JSON_LIST_SQL}`), [
    noteId,
    JSON.stringify(fendleIds),
  ])
}

export function allNoteFendleIdsRead(): Read<NoteFiling> {
  return makeRead(noteFilingsSql(Sql``))
}

function noteFilingsSql(condition: Sql): Sql {
  return Sql`SELECT ic.item_id AS noteId, ic.category_id AS fendleId
    FROM item_categories ic JOIN items i ON i.id = ic.item_id
    WHERE ic.deleted_at IS NULL AND i.deleted_at IS NULL ${condition}
    ORDER BY ic.created_at, ic.category_id`
}

export function notesOnFendlePageRead(fendleIds: readonly FendleId[]): Read<NoteFiling> {
  return notesOnFendles(fendleIds, Sql`AND i.status <> 'archived' AND i.parent_item_id IS NULL`)
}

/** Includes archived notes and subnotes. */
export function noteFilingsRead(fendleIds: readonly FendleId[]): Read<NoteFiling> {
  return notesOnFendles(fendleIds, Sql``)
}

function notesOnFendles(fendleIds: readonly FendleId[], condition: Sql): Read<NoteFiling> {
  return makeRead(
    Sql`SELECT ic.category_id AS fendleId, ic.item_id AS noteId
    FROM item_categories ic JOIN items i ON i.id = ic.item_id
    WHERE ic.category_id IN ${JSON_LIST_SQL}
      AND ic.deleted_at IS NULL AND i.deleted_at IS NULL ${condition}
    ORDER BY ic.created_at, ic.item_id`,
    [JSON.stringify(fendleIds)],
  )
}

function thingFilingsRead(fendleIds: readonly FendleId[]): Read<ThingFiling> {
  return makeRead(
    Sql`SELECT ec.category_id AS fendleId, ec.entity_id AS thingId
    FROM entity_categories ec JOIN entities e ON e.id = ec.entity_id
    WHERE ec.category_id IN ${JSON_LIST_SQL}
      AND ec.deleted_at IS NULL AND e.deleted_at IS NULL
    ORDER BY ec.created_at, ec.entity_id`,
    [JSON.stringify(fendleIds)],
  )
}

/**
 * Returns the ids of the notes and things on each of `fendleIds`, which must be the person's own
 * fendles. Includes other people's notes.
 */
export async function getFendleContentIds(
  db: LibraryReader,
  fendleIds: readonly FendleId[],
): Promise<Map<string, string[]>> {
  const notes = await readOnce(db, noteFilingsRead(fendleIds))
  const things = await readOnce(db, thingFilingsRead(fendleIds))
  const ofOthers = await db.getAll<{ fendleId: FendleId; noteId: NoteId }>(
    Sql`SELECT fendle_id AS fendleId, item_id AS noteId FROM shared_fendle_links
    WHERE fendle_id IN ${JSON_LIST_SQL} ORDER BY noteId`,
    [JSON.stringify(fendleIds)],
  )
  const contents = new Map<string, string[]>(fendleIds.map((id) => [id, []]))
  for (const { fendleId, noteId } of notes) contents.get(fendleId)?.push(noteId)
  for (const { fendleId, thingId } of things) contents.get(fendleId)?.push(thingId)
  for (const { fendleId, noteId } of ofOthers) contents.get(fendleId)?.push(noteId)
  return contents
}
