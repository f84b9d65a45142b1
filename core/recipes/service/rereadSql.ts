import { Sql } from '../../schema/sql'
import type { RereadList } from '../../wire/recipes'

/**
 * SQL conditions that select the recipes in `entities` for each list of a `RereadList`. `andSame` limits joined tables
 * to the same account if the database has several.
 */
export function rereadSql(
  andSame: (table: Sql) => Sql = () => Sql``,
): Record<keyof RereadList, Sql> {
  const isInLibrary = Sql`kind = 'recipe' AND deleted_at IS NULL AND EXISTS (
    SELECT 1 FROM item_entities AS link JOIN items AS note
      ON note.id = link.item_id AND note.deleted_at IS NULL ${andSame(Sql`note`)}
    WHERE link.entity_id = entities.id AND link.deleted_at IS NULL ${andSame(Sql`link`)})`
  const hasRecord = (condition: Sql) => Sql`EXISTS (
    SELECT 1 FROM recipe_records AS record
    WHERE record.recipe_id = entities.id AND record.deleted_at IS NULL ${andSame(Sql`record`)}
      AND ${condition})`
  const hasJob = (condition: Sql) => hasRecord(Sql`${KIND_SQL} = 'source_job' AND ${condition}`)
  return {
    // Recipes that have never been read from their source.
    remaining: Sql`${isInLibrary} AND NOT ${hasRecord(Sql`${KIND_SQL} IN ('source_revision', 'source_job')`)}`,
    failed: Sql`${isInLibrary} AND ${hasJob(Sql`${STATUS_SQL} IN ('failed', 'interrupted')`)}`,
    review: Sql`${isInLibrary} AND ${hasRecord(WAITS_FOR_REVIEW_SQL)}`,
  }
}

const KIND_SQL = Sql`json_extract(record.content, '$.kind')`
const STATUS_SQL = Sql`json_extract(record.content, '$.status')`

/** A condition for rows of `recipe_records AS record`. */
export const WAITS_FOR_REVIEW_SQL = Sql`${KIND_SQL} = 'source_job' AND ${STATUS_SQL} = 'incomplete'
  AND json_array_length(record.content, '$.issues') = 0`
