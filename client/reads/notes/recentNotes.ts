import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { openTaskCountSql } from '@fendles/core/tasks/taskConditions'
import { sharedTreeColourSql, treeColourSql } from '../fendles/treeColour'
import { makeRead, type Read } from '../makeRead'
import { editedAtSql, type NamedNote, namingColumnsSql, thingKindsSql } from './noteColumns'
import { isCountableNoteSql, isFendleHereSql } from './noteConditions'
import { noteCoversSql } from './noteCovers'

export type RecentNote = NamedNote & {
  id: NoteId
  createdAt: string
  editedAt: string
  /** 1 if the Librarian wasn't sure where the note belongs. */
  isGuess: number
  /** The name of the fendle that the note has been on longest. */
  fendleName: string | null
  /** The stored colour of the top-level fendle, which all fendles nested in it share. */
  fendleColor: string | null
  /** The kinds of the things found in the note, separated by commas. */
  kinds: string | null
  openTasks: number
  /** JSON for `noteCovers`. */
  covers: string | null
}

export function recentNotesRead(limit: number): Read<RecentNote> {
  return makeRead(
    Sql`${selectNoteCardsSql()} WHERE ${isCountableNoteSql(Sql`i`)} ORDER BY i.created_at DESC, i.id LIMIT ?`,
    [limit],
  )
}

/**
 * The start of a query for note cards, to be followed by WHERE. The notes have the alias `i`. Each
 * card names the fendle that its note has been on longest. `filing` can limit which fendles count:
 * it is a condition on `item_categories`, with the alias `ic`.
 */
export function selectNoteCardsSql({ filing = Sql`true` } = {}): Sql {
  const fendleId = Sql`first_filing.category_id`
  return Sql`SELECT i.id, ${namingColumnsSql(Sql`i`)}, i.created_at AS createdAt,
      ${editedAtSql(Sql`i`)} AS editedAt, i.classification_is_guess AS isGuess,
      ifnull(fendle.name,
        (SELECT name FROM shared_fendle_copies WHERE fendle_id = ${fendleId} LIMIT 1)) AS fendleName,
      iif(fendle.id IS NULL, ${sharedTreeColourSql(fendleId)}, ${treeColourSql(Sql`fendle`)}) AS fendleColor,
      ${thingKindsSql(Sql`i`)} AS kinds,
      ${openTaskCountSql(Sql`i`)} AS openTasks, ${noteCoversSql(Sql`i`)} AS covers
    FROM items i LEFT JOIN item_categories first_filing ON first_filing.id = (
      SELECT ic.id FROM item_categories ic
      WHERE ic.item_id = i.id AND ic.deleted_at IS NULL AND ${isFendleHereSql(Sql`ic.category_id`)}
        AND ${filing}
      ORDER BY ic.created_at, ic.category_id LIMIT 1)
    LEFT JOIN categories fendle ON fendle.id = first_filing.category_id`
}

export function anyNoteRead(): Read<{ id: string }> {
  return makeRead(Sql`SELECT id FROM items WHERE deleted_at IS NULL LIMIT 1`)
}
