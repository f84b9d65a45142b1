import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import { type AccountId, idSchema } from '@fendles/core/ids/recordId'
import { FENDLE_DESCRIPTION_MAX_LENGTH, NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
import { recipeRecordContentSchema } from '@fendles/core/recipes/records/recordContents'
import { recordingWordSchema } from '@fendles/core/recordings/transcriptWord'
import type { ColumnSpec } from '@fendles/core/schema/column'
import type { SyncedTable } from '@fendles/core/schema/defineTable'
import { pairId } from '@fendles/core/schema/pairId'
import { valueSchema } from '@fendles/core/schema/writableFields'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { attachmentKindSchema, attachmentMimeSchema } from '@fendles/core/wire/attachments'
import { offerBlocksSchema } from '@fendles/core/wire/keepOffers'
import { namedThingAtSchema, namedThingMatchSchema } from '@fendles/core/wire/namedThings'
import {
  imageTextSchema,
  sourceAuthorSchema,
  sourceMediaSchema,
  sourceSummarySchema,
  sourceTranscriptSchema,
} from '@fendles/core/wire/noteSource'
import { z } from 'zod'

/** For columns that only the server writes, and those with limits that other code checks. */
const CHECKS: Record<string, z.ZodType> = {
  'categories.name': z.string().trim().min(1).max(NAME_MAX_LENGTH),
  'categories.description': z.string().max(FENDLE_DESCRIPTION_MAX_LENGTH),
  'items.enrichment': z.record(z.string(), z.unknown()),
  'items.fendle_suggestions': z.array(z.unknown()),
  'attachments.kind': attachmentKindSchema,
  'attachments.mime': attachmentMimeSchema,
  'recordings.transcript_words': z.array(recordingWordSchema),
  'note_sources.author': sourceAuthorSchema,
  'note_sources.media': z.array(sourceMediaSchema),
  'note_sources.transcript': sourceTranscriptSchema,
  'note_sources.image_text': z.array(imageTextSchema),
  'note_sources.summary': sourceSummarySchema,
  'named_things.at': namedThingAtSchema,
  'named_things.match': namedThingMatchSchema,
  'named_things.rejected_urls': z.array(z.string()),
  'keep_offers.blocks': offerBlocksSchema,
  'recipe_records.content': recipeRecordContentSchema,
}

/** The columns from which these tables' ids are made. All other ids are UUIDs. */
const ID_COLUMNS: Record<string, [first: string, second: string]> = {
  item_categories: ['item_id', 'category_id'],
  entity_categories: ['entity_id', 'category_id'],
  item_entities: ['item_id', 'entity_id'],
  note_pairs: ['item_a', 'item_b'],
  shared_fendle_suggestions: ['item_id', 'category_id'],
  account_layouts: ['user_id', 'name'],
}

const CHANGE_TIMES = ['created_at', 'updated_at', 'client_updated_at', 'deleted_at']

export type GivenRow = Record<string, unknown> & { id: string }

/**
 * Checks a row that a device gives back, which can contain anything. Returns it as this server would have written it for
 * the account, or null if it never would have.
 */
export function readGivenRow(
  table: SyncedTable,
  { id, data }: { id: string; data: Record<string, unknown> },
  account: AccountId,
): GivenRow | null {
  const row: GivenRow = { id }
  const given: Record<string, unknown> = { ...data, id, user_id: account }
  for (const [name, { spec }] of Object.entries(table.columns)) {
    // Rows are sent without their empty columns.
    const value = given[name] ?? null
    if (value !== null && !isValid(value, spec, `${table.name}.${name}`)) return null
    if (value === null && spec.notNull && spec.default === undefined) return null
    if (value !== null || !spec.notNull) row[name] = value
  }
  const columns = ID_COLUMNS[table.name]
  const expectedId = columns && pairId(String(row[columns[0]]), String(row[columns[1]]))
  if (!expectedId && !idSchema.safeParse(id).success) return null
  // A device's clock may be ahead. The row would then win against all later changes.
  const latest = isoNow(new Date(Date.now() + DAY_MS))
  for (const column of CHANGE_TIMES) {
    if (String(row[column] ?? '') > latest) row[column] = isoNow()
  }
  return { ...row, id: expectedId ?? id }
}

/** `value` is in the stored format. */
function isValid(value: unknown, spec: ColumnSpec, path: string): boolean {
  if (spec.kind === 'boolean') return value === 0 || value === 1
  const check = CHECKS[path] ?? valueSchema(spec)
  if (spec.kind !== 'json') return check.safeParse(value).success
  return typeof value === 'string' && check.safeParse(parsedJson(value)).success
}
