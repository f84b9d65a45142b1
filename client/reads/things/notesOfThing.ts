import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { jsonObjectSql, makeRead, type Read } from '../makeRead'
import {
  firstFendleSql,
  MAX_NAMING_CHARS,
  type NamedNote,
  namingValues,
} from '../notes/noteColumns'

export type NoteOfThing = NamedNote & {
  noteId: NoteId
  status: string
  /** How the note was created, such as "voice" or "import". */
  source: string
  /** Whether the server could read the page that the note links to. */
  sourceStatus: string | null
  /** Who linked the thing to the note: "user", or "llm" for the Librarian. */
  linkedBy: string | null
  linkedAt: string
  createdAt: string
  /** The fendle that the note has been on longest. */
  fendleId: FendleId | null
}

const NOTE_VALUES: Record<keyof NoteOfThing, Sql> = {
  noteId: Sql`i.id`,
  ...namingValues(Sql`i`, MAX_NAMING_CHARS),
  status: Sql`i.status`,
  source: Sql`i.source`,
  sourceStatus: Sql`i.source_status`,
  linkedBy: Sql`link.created_by`,
  linkedAt: Sql`link.created_at`,
  createdAt: Sql`i.created_at`,
  fendleId: firstFendleSql(Sql`i`),
}

/** A JSON list of `NoteOfThing`, newest first. */
export function notesOfThingSql(thing: Sql): Sql {
  return Sql`(SELECT json_group_array(json(note)) FROM (
    SELECT ${jsonObjectSql(NOTE_VALUES)} AS note ${linksOfSql(thing)} ORDER BY i.created_at DESC, i.id))`
}

/** The note that a thing was saved with, and the position of the mention in its text. */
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
 * The note that a thing was saved with, as a JSON `SavingText`:
 * - If the Librarian created the thing, the note that was linked to it first.
 * - If the person created the thing, the oldest note that they linked to it. Notes without text don't count.
 */
export function savingTextSql(thing: Sql): Sql {
  // On phones, SQLite doesn't accept `${thing}` in ORDER BY, so SELECT computes `foundAt`.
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

export function thingNoteCountRead(thingId: ThingId): Read<{ notes: number }> {
  return makeRead(
    Sql`SELECT count(*) AS notes FROM item_entities ie JOIN items i ON i.id = ie.item_id
    WHERE ie.entity_id = ? AND ie.deleted_at IS NULL AND i.deleted_at IS NULL`,
    [thingId],
  )
}
