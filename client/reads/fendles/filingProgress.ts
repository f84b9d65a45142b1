import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'
import { sharedTreeColourSql, treeColourSql } from './treeColour'

export type FilingProgress = {
  /** Such as "pending", or "corrected" once the person has filed the note. */
  status: string
  step: string | null
  /** 1 if the Librarian wasn't sure where the note belongs. */
  isGuess: number
  fendles: FiledFendle[]
}

/** `color` is the stored value, which `pigmentOfStoredColour` converts. */
export type FiledFendle = { id: FendleId; name: string; color: string | null }

type ProgressRow = Omit<FilingProgress, 'fendles'> & {
  fendleId: FendleId | null
  fendleName: string | null
  fendleColor: string | null
}

/** Returns one row for each fendle that the note is on, or a single row without a fendle if it is on none. */
export function noteFilingProgressRead(noteId: NoteId): Read<ProgressRow> {
  return makeRead(
    Sql`SELECT i.classification_status AS status, i.processing_step AS step,
      i.classification_is_guess AS isGuess,
      ifnull(c.id, theirs.fendle_id) AS fendleId, ifnull(c.name, theirs.name) AS fendleName,
      iif(c.id IS NULL, ${sharedTreeColourSql(Sql`theirs.fendle_id`)}, ${treeColourSql(Sql`c`)}) AS fendleColor
    FROM items i
    LEFT JOIN item_categories ic ON ic.item_id = i.id AND ic.deleted_at IS NULL
    LEFT JOIN categories c ON c.id = ic.category_id AND c.deleted_at IS NULL
    LEFT JOIN (SELECT fendle_id, name FROM shared_fendle_copies GROUP BY fendle_id) theirs
      ON theirs.fendle_id = ic.category_id
    WHERE i.id = ? ORDER BY ic.created_at, ic.category_id`,
    [noteId],
  )
}

export function filingProgressOf(rows: ProgressRow[]): FilingProgress | null {
  const [first] = rows
  if (!first) return null
  const { status, step, isGuess } = first
  const fendles = rows.flatMap(({ fendleId: id, fendleName: name, fendleColor: color }) =>
    id !== null && name !== null ? [{ id, name, color }] : [],
  )
  return { status, step, isGuess, fendles }
}
