import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { makeRead, type Read } from './makeRead'
import { firstFendleSql, type NamedNote, namingColumns } from './noteColumns'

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

/** All notes that a thing is on, the newest first. */
export function notesOfThingRead(thingId: ThingId): Read<NoteOfThing> {
  return makeRead(
    `SELECT i.id AS noteId, ${namingColumns('i', NAMING_CHARS)}, i.status, i.source, i.source_status AS sourceStatus,
      link.created_by AS linkedBy, link.created_at AS linkedAt, i.created_at AS createdAt,
      ${firstFendleSql('i')} AS fendleId
    FROM item_entities link CROSS JOIN items i ON i.id = link.item_id AND i.deleted_at IS NULL
    WHERE link.entity_id = ? AND link.deleted_at IS NULL
    ORDER BY i.created_at DESC, i.id`,
    [thingId],
  )
}

/** On how many notes a thing is. */
export function thingNoteCountRead(thingId: ThingId): Read<{ notes: number }> {
  return makeRead(
    `SELECT count(*) AS notes FROM item_entities ie JOIN items i ON i.id = ie.item_id
    WHERE ie.entity_id = ? AND ie.deleted_at IS NULL AND i.deleted_at IS NULL`,
    [thingId],
  )
}

/** The whole text of a note, and where in it a thing stands. */
export type ThingInNote = {
  content: string
  sourceUrl: string | null
  anchorStart: number | null
  anchorEnd: number | null
  anchorHash: string | null
  anchorText: string | null
}

export function thingInNoteRead(noteId: NoteId, thingId: ThingId): Read<ThingInNote> {
  return makeRead(
    `SELECT i.content, i.source_url AS sourceUrl,
      link.anchor_start AS anchorStart, link.anchor_end AS anchorEnd,
      link.anchor_hash AS anchorHash, link.anchor_text AS anchorText
    FROM item_entities link JOIN items i ON i.id = link.item_id AND i.deleted_at IS NULL
    WHERE link.item_id = ? AND link.entity_id = ? AND link.deleted_at IS NULL`,
    [noteId, thingId],
  )
}
