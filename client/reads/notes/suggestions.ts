import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import type { MergeDraft, NoteToMerge } from '@fendles/core/librarian/mergedNote'
import { Sql } from '@fendles/core/schema/sql'
import { JSON_LIST_SQL, jsonObjectSql, makeRead, type Read } from '../makeRead'
import { firstFendleSql, type NamedNote, namingColumnsSql, namingValues } from './noteColumns'
import { isLiveNoteSql } from './noteConditions'

// The server's suggestions to merge or delete notes, or to create a fendle. They are synced with
// the library. Suggestions about deleted notes are ignored, and so are those to merge archived notes.

/** Enough of a note's text for a card. */
const MAX_SHOWN_CHARS = 600

/** A suggestion to merge the note `folded` into the note `kept`. */
export type PendingMerge = {
  id: string
  keptId: NoteId
  foldedId: NoteId
  /** The two notes as JSON, each a `NamedNote`. */
  kept: string
  folded: string
  keptFendleId: FendleId | null
  foldedFendleId: FendleId | null
}

/**
 * Whether two notes still have the same text, apart from spaces and line breaks. Always true if both were saved from a
 * page, because such notes can be duplicates with different texts.
 */
function isStillDuplicateSql(one: Sql, other: Sql): Sql {
  const textOf = (note: Sql) =>
    Sql`replace(replace(replace(${note}.content, ' ', ''), char(10), ''), char(13), '')`
  return Sql`(${textOf(one)} = ${textOf(other)}
    OR ${one}.source_url IS NOT NULL AND ${other}.source_url IS NOT NULL)`
}

export function pendingMergesRead(): Read<PendingMerge> {
  const naming = (note: Sql) => jsonObjectSql(namingValues(note, MAX_SHOWN_CHARS))
  return makeRead(
    Sql`SELECT merges.id, kept.id AS keptId, folded.id AS foldedId, ${naming(Sql`kept`)} AS kept,
      ${naming(Sql`folded`)} AS folded, ${firstFendleSql(Sql`kept`)} AS keptFendleId,
      ${firstFendleSql(Sql`folded`)} AS foldedFendleId
    FROM merge_suggestions merges
      JOIN items kept ON kept.id = merges.primary_item_id AND ${isLiveNoteSql(Sql`kept`)}
      JOIN items folded ON folded.id = merges.candidate_item_id AND ${isLiveNoteSql(Sql`folded`)}
    WHERE merges.status = 'pending' AND merges.deleted_at IS NULL
      AND ${isStillDuplicateSql(Sql`kept`, Sql`folded`)}
    ORDER BY merges.created_at, merges.id`,
  )
}

export type PendingDelete = NamedNote & { id: string; noteId: NoteId; reason: string | null }

/**
 * Whether the row `note` is empty. Also looks for files waiting to be uploaded: the server doesn't
 * know them, so it may have suggested deleting the note.
 */
export const IS_NOTE_EMPTY_SQL = Sql`trim(coalesce(note.title, '') || note.content, char(9, 10, 13, 32)) = ''
  AND NOT EXISTS (SELECT 1 FROM recordings WHERE item_id = note.id AND deleted_at IS NULL
    UNION ALL SELECT 1 FROM item_entities WHERE item_id = note.id AND deleted_at IS NULL
    UNION ALL SELECT 1 FROM attachments WHERE item_id = note.id AND deleted_at IS NULL
    UNION ALL SELECT 1 FROM files_to_send WHERE item_id = note.id)`

export function pendingDeletesRead(): Read<PendingDelete> {
  return makeRead(
    Sql`SELECT deletes.id, note.id AS noteId, reason, ${namingColumnsSql(Sql`note`, MAX_SHOWN_CHARS)}
    FROM delete_suggestions deletes
      JOIN items note ON note.id = deletes.item_id AND note.deleted_at IS NULL
    WHERE deletes.status = 'pending' AND deletes.deleted_at IS NULL
      AND (reason IS NOT 'low_value' OR ${IS_NOTE_EMPTY_SQL})
    ORDER BY deletes.created_at, deletes.id`,
  )
}

export type PendingFendle = {
  id: string
  name: string
  parentId: FendleId | null
  /** The note for which the fendle was suggested. */
  noteId: NoteId | null
  note: string | null
}

/** True if the person has filed the note elsewhere since the suggestion was made, which makes it obsolete. */
const IS_FILED_SINCE_SQL = Sql`EXISTS (SELECT 1 FROM item_categories filing
  WHERE filing.item_id = note.id AND filing.deleted_at IS NULL AND filing.assigned_by = 'user'
    AND filing.category_id IS NOT parent_category_id AND filing.created_at > suggested.created_at)`

export function pendingFendlesRead(): Read<PendingFendle> {
  return makeRead(
    Sql`SELECT suggested.id, suggested.name, parent_category_id AS parentId, note.id AS noteId,
      iif(note.id IS NULL, NULL, ${jsonObjectSql(namingValues(Sql`note`, MAX_SHOWN_CHARS))}) AS note
    FROM category_suggestions suggested
      LEFT JOIN items note ON note.id = source_item_id AND note.deleted_at IS NULL
    WHERE suggested.status = 'pending' AND suggested.deleted_at IS NULL
      AND trim(suggested.name) != '' AND (source_item_id IS NULL OR note.id IS NOT NULL)
      AND (parent_category_id IS NULL
        OR parent_category_id IN (SELECT id FROM categories WHERE deleted_at IS NULL))
      AND NOT ${IS_FILED_SINCE_SQL}
    ORDER BY suggested.created_at, suggested.id`,
  )
}

/** For cards with suggestions. */
export function notesOnCardsRead(ids: readonly NoteId[]): Read<NamedNote & { id: NoteId }> {
  return makeRead(
    Sql`SELECT note.id, ${namingColumnsSql(Sql`note`, MAX_SHOWN_CHARS)} FROM items note
    WHERE note.id IN ${JSON_LIST_SQL} AND note.deleted_at IS NULL`,
    [JSON.stringify(ids)],
  )
}

type MergeTexts = { kept: string; folded: string; draft: string | null }

export function mergeTextsRead(mergeId: string): Read<MergeTexts> {
  const textOf = (note: Sql) =>
    jsonObjectSql({
      title: Sql`${note}.title`,
      content: Sql`${note}.content`,
      sourceUrl: Sql`${note}.source_url`,
      changedAt: Sql`${note}.updated_at`,
    })
  const draft = { title: Sql`draft_title`, content: Sql`draft_content`, draftedAt: Sql`drafted_at` }
  return makeRead(
    Sql`SELECT ${textOf(Sql`kept`)} AS kept, ${textOf(Sql`folded`)} AS folded,
      iif(draft_content IS NULL OR drafted_at IS NULL, NULL, ${jsonObjectSql(draft)}) AS draft
    FROM merge_suggestions merges
      JOIN items kept ON kept.id = merges.primary_item_id
      JOIN items folded ON folded.id = merges.candidate_item_id
    WHERE merges.id = ?`,
    [mergeId],
  )
}

export function mergeTextsOf({ kept, folded, draft }: MergeTexts) {
  return {
    kept: JSON.parse(kept) as NoteToMerge,
    folded: JSON.parse(folded) as NoteToMerge,
    draft: draft === null ? null : (JSON.parse(draft) as MergeDraft),
  }
}
