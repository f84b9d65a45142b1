import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from './makeRead'
import { type NamedNote, namingColumnsSql } from './noteColumns'
import { isCountableNoteSql, isUnderFendleSql } from './noteConditions'
import { noteCoversSql } from './noteCovers'

export type FendlePreviewNote = NamedNote & {
  id: NoteId
  createdAt: string
  /** The kinds of the things found in the note, separated by commas. */
  kinds: string | null
  /** JSON for `noteCovers`. */
  covers: string | null
}

/** Includes notes in nested fendles. */
export function fendlePreviewNotesRead(fendleId: FendleId, limit: number): Read<FendlePreviewNote> {
  return makeRead(
    Sql`SELECT i.id, ${namingColumnsSql(Sql`i`)}, i.created_at AS createdAt,
      (SELECT group_concat(DISTINCT e.kind) FROM item_entities ie
        JOIN entities e ON e.id = ie.entity_id AND e.deleted_at IS NULL
        WHERE ie.item_id = i.id AND ie.deleted_at IS NULL) AS kinds,
      ${noteCoversSql(Sql`i`)} AS covers
    FROM items i WHERE i.id IN (
      SELECT i.id FROM items i WHERE ${isUnderFendleSql(Sql`i`)} AND ${isCountableNoteSql(Sql`i`)}
      ORDER BY i.created_at DESC, i.id LIMIT ?)
    ORDER BY i.created_at DESC, i.id`,
    [fendleId, limit],
  )
}
