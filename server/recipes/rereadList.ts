import { things } from '@fendles/core/schema/things'
import type { RereadList } from '@fendles/core/wire/recipes'
import type { AccountRows } from '../storage/accountRows'

const IN_LIBRARY = `"kind" = 'recipe' AND "deleted_at" IS NULL AND EXISTS (
  SELECT 1 FROM item_entities AS link JOIN items AS note
    ON note.account = link.account AND note.id = link.item_id AND note.deleted_at IS NULL
  WHERE link.account = entities.account AND link.entity_id = entities.id AND link.deleted_at IS NULL)`

const hasRecord = (condition: string) => `EXISTS (SELECT 1 FROM recipe_records AS record
  WHERE record.account = entities.account AND record.recipe_id = entities.id
    AND record.deleted_at IS NULL AND ${condition})`

const KIND = `json_extract(record.content, '$.kind')`
const STATUS = `json_extract(record.content, '$.status')`

/** The recipes from before anybody read their notes, and those where that didn't work. */
export function rereadList(rows: AccountRows): RereadList {
  const idsOf = (condition: string) =>
    rows.where(things, `${IN_LIBRARY} AND ${condition}`).map(({ id }) => id)
  const isFailed = `${KIND} = 'source_job' AND ${STATUS} IN ('failed', 'interrupted')`
  return {
    remaining: idsOf(`NOT ${hasRecord(`${KIND} IN ('source_revision', 'source_job')`)}`),
    failed: idsOf(hasRecord(isFailed)),
    review: idsOf(
      hasRecord(`${KIND} = 'source_job' AND ${STATUS} = 'incomplete'
        AND json_array_length(record.content, '$.issues') = 0`),
    ),
  }
}
