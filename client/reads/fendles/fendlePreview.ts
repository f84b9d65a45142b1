import { FENDLES_INSIDE_SQL } from '@fendles/core/fendles/notesOnFendles'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'
import { type NamedNote, namingColumnsSql, thingKindsSql } from '../notes/noteColumns'
import { isCountableNoteSql } from '../notes/noteConditions'
import { noteCoversSql } from '../notes/noteCovers'
import { sharedNotesRead } from '../sharing/sharedNotes'

export type FendlePreviewNote = NamedNote & {
  id: NoteId
  createdAt: string
  /** The kinds of the things found in the note, separated by commas. */
  kinds: string | null
  /** JSON for `noteCovers`. */
  covers: string | null
}

/** Includes notes in nested fendles and other people's notes, like the fendle's note count. */
export function fendlePreviewNotesRead(fendleId: FendleId, limit: number): Read<FendlePreviewNote> {
  const others = sharedNotesRead({ kind: 'fendle', scope: { fendleId, onlyHere: false } }, limit)
  return makeRead(
    Sql`WITH RECURSIVE ${FENDLES_INSIDE_SQL}
    SELECT i.id, ${namingColumnsSql(Sql`i`)}, i.created_at AS createdAt,
      ${thingKindsSql(Sql`i`)} AS kinds,
      ${noteCoversSql(Sql`i`)} AS covers
    FROM items i WHERE i.id IN (
      SELECT i.id FROM items i WHERE i.id IN (SELECT ic.item_id FROM inside
        CROSS JOIN item_categories ic ON ic.category_id = inside.id AND ic.deleted_at IS NULL)
        AND ${isCountableNoteSql(Sql`i`)}
      ORDER BY i.created_at DESC, i.id LIMIT ?)
    UNION ALL SELECT id, title, content, sourceUrl, enrichment, recordedMs, createdAt, NULL, NULL
    FROM (${others.sql})
    ORDER BY createdAt DESC, id LIMIT ?`,
    [fendleId, limit, ...others.params, limit],
  )
}
