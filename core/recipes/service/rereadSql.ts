import type { RereadList } from '../../wire/recipes'

/**
 * Which of the recipes in `entities` are still to be read anew, as an SQL condition for each list.
 * `andSame` narrows a joined table where a database holds several accounts.
 */
export function rereadSql(
  andSame: (table: string) => string = () => '',
): Record<keyof RereadList, string> {
  const isInLibrary = `kind = 'recipe' AND deleted_at IS NULL AND EXISTS (
    SELECT 1 FROM item_entities AS link JOIN items AS note
      ON note.id = link.item_id AND note.deleted_at IS NULL ${andSame('note')}
    WHERE link.entity_id = entities.id AND link.deleted_at IS NULL ${andSame('link')})`
  const hasRecord = (condition: string) => `EXISTS (
    SELECT 1 FROM recipe_records AS record
    WHERE record.recipe_id = entities.id AND record.deleted_at IS NULL ${andSame('record')}
      AND ${condition})`
  const hasJob = (condition: string) => hasRecord(`${KIND} = 'source_job' AND ${condition}`)
  return {
    // From before anybody read their notes.
    remaining: `${isInLibrary} AND NOT ${hasRecord(`${KIND} IN ('source_revision', 'source_job')`)}`,
    failed: `${isInLibrary} AND ${hasJob(`${STATUS} IN ('failed', 'interrupted')`)}`,
    review: `${isInLibrary} AND ${hasJob(`${STATUS} = 'incomplete'
      AND json_array_length(record.content, '$.issues') = 0`)}`,
  }
}

const KIND = `json_extract(record.content, '$.kind')`
const STATUS = `json_extract(record.content, '$.status')`
