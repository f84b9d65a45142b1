import { Sql } from '../../schema/sql'
import type { RereadList } from '../../wire/recipes'

/** On the server, limits a joined table to the rows of the recipe's account. */
type AndSame = (table: Sql) => Sql

const inOneAccount: AndSame = () => Sql``

/** SQL conditions that select the recipes in `entities` for each list of a `RereadList`. */
export function rereadSql(andSame = inOneAccount): Record<keyof RereadList, Sql> {
  const isInLibrary = Sql`kind = 'recipe' AND deleted_at IS NULL AND EXISTS (${notesSql(andSame)})`
  const hasRecord = (condition: Sql) => Sql`EXISTS (
    SELECT 1 FROM recipe_records AS record
    WHERE record.recipe_id = entities.id AND record.deleted_at IS NULL ${andSame(Sql`record`)}
      AND ${condition})`
  const hasJob = (condition: Sql) => hasRecord(Sql`${KIND_SQL} = 'source_job' AND ${condition}`)
  return {
    // Recipes that have never been read from their source.
    remaining: Sql`${isInLibrary} AND NOT ${hasRecord(Sql`${KIND_SQL} IN ('source_revision', 'source_job')`)}`,
    failed: Sql`${isInLibrary} AND ${hasJob(Sql`${STATUS_SQL} IN ('failed', 'interrupted')`)}`,
    review: Sql`${isInLibrary} AND EXISTS (${notesToReviewSql(andSame)})`,
  }
}

const KIND_SQL = Sql`json_extract(record.content, '$.kind')`
const STATUS_SQL = Sql`json_extract(record.content, '$.status')`
const NOTE_ID_SQL = Sql`json_extract(record.content, '$.itemId')`

/** Selects the notes that contain the outer query's recipe. */
function notesSql(andSame: AndSame): Sql {
  return Sql`SELECT note.id FROM item_entities AS link JOIN items AS note
      ON note.id = link.item_id AND note.deleted_at IS NULL ${andSame(Sql`note`)}
    WHERE link.entity_id = entities.id AND link.deleted_at IS NULL ${andSame(Sql`link`)}`
}

/** Selects the notes where the person has to review how the outer query's recipe was read. */
export function notesToReviewSql(andSame = inOneAccount): Sql {
  return Sql`SELECT ${NOTE_ID_SQL} FROM recipe_records AS record
    WHERE record.recipe_id = entities.id AND record.deleted_at IS NULL ${andSame(Sql`record`)}
      AND ${KIND_SQL} = 'source_job' AND ${STATUS_SQL} = 'incomplete'
      AND json_array_length(record.content, '$.issues') = 0
      AND ${NOTE_ID_SQL} IN (${notesSql(andSame)})`
}
