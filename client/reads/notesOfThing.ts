import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { jsonObjectSql, makeRead, type Read } from './makeRead'
import { firstFendleSql, type NamedNote, namingValues } from './noteColumns'

/** A note on the page of a thing. */
export type NoteOfThing = NamedNote & {
  noteId: NoteId
  status: string
  /** How it was made: "voice", "import". */
  source: string
  /** Whether the page that it links to could be read. */
  sourceStatus: string | null
  /** Who says that the thing is on it: "user", or "llm" for the Librarian. */
  linkedBy: string | null
  linkedAt: string
  createdAt: string
  /** On which it was filed first. */
  fendleId: FendleId | null
}

/** Enough of a text to name the note by. */
const NAMING_CHARS = 300

const NOTE_VALUES: Record<keyof NoteOfThing, Sql> = {
  noteId: Sql`i.id`,
  ...namingValues(Sql`i`, NAMING_CHARS),
  status: Sql`i.status`,
  source: Sql`i.source`,
  sourceStatus: Sql`i.source_status`,
  linkedBy: Sql`link.created_by`,
  linkedAt: Sql`link.created_at`,
  createdAt: Sql`i.created_at`,
  fendleId: firstFendleSql(Sql`i`),
}

/** The notes that the thing of a query is on, the newest first, as a JSON list of `NoteOfThing`. */
export function notesOfThingSql(thing: Sql): Sql {
  return Sql`(SELECT json_group_array(json(note)) FROM (
    SELECT ${jsonObjectSql(NOTE_VALUES)} AS note ${linksOfSql(thing)} ORDER BY i.created_at DESC, i.id))`
}

/** The note that a thing was saved with, and where in its text that speaks of the thing. */
export type SavingText = {
  noteId: NoteId
  content: string
  sourceUrl: string | null
  anchorStart: number | null
  anchorEnd: number | null
  anchorHash: string | null
  anchorText: string | null
}

const SAVING_VALUES: Record<keyof SavingText, Sql> = {
  noteId: Sql`i.id`,
  content: Sql`i.content`,
  sourceUrl: Sql`i.source_url`,
  anchorStart: Sql`link.anchor_start`,
  anchorEnd: Sql`link.anchor_end`,
  anchorHash: Sql`link.anchor_hash`,
  anchorText: Sql`link.anchor_text`,
}

/**
 * The same for the note that a thing was saved with, as a `SavingText`: the first that the Librarian
 * found it on, or for a thing that the person made, the oldest in which they wrote of it.
 */
export function savingTextSql(thing: Sql): Sql {
  // What a subquery is ordered by can't name tables around it: the SQLite of phones refuses that.
  return Sql`(SELECT saving FROM (
    SELECT ${jsonObjectSql(SAVING_VALUES)} AS saving, i.created_at AS madeAt, i.id,
      CASE ${thing}.created_by WHEN 'llm' THEN link.created_at END AS foundAt
    ${linksOfSql(thing)} AND (${thing}.created_by = 'llm'
      OR (link.created_by = 'user' AND trim(i.content, char(9, 10, 13, 32)) <> '')))
    ORDER BY foundAt, madeAt, id LIMIT 1)`
}

const linksOfSql = (thing: Sql) => Sql`FROM item_entities link
  CROSS JOIN items i ON i.id = link.item_id AND i.deleted_at IS NULL
  WHERE link.entity_id = ${thing}.id AND link.deleted_at IS NULL`

/** On how many notes a thing is. */
export function thingNoteCountRead(thingId: ThingId): Read<{ notes: number }> {
  return makeRead(
    Sql`SELECT count(*) AS notes FROM item_entities ie JOIN items i ON i.id = ie.item_id
    WHERE ie.entity_id = ? AND ie.deleted_at IS NULL AND i.deleted_at IS NULL`,
    [thingId],
  )
}
