import type { AccountId, FendleId, NoteId } from '../ids/recordId'
import { c } from './column'
import { defineTable } from './defineTable'
import { fromServer } from './fromServer'
import { rowTimes } from './rowTimes'

export const merge_suggestions = defineTable(
  'merge_suggestions',
  {
    id: c.text().primaryKey(),
    user_id: c.id<AccountId>(),
    primary_item_id: c.id<NoteId>().notNull(),
    candidate_item_id: c.id<NoteId>().notNull(),
    similarity: c.real(),
    source: c.text(),
    status: c.text(),
    draft_title: c.text(),
    draft_content: c.text(),
    drafted_at: c.time(),
    ...rowTimes,
  },
  { sync: fromServer('merge_suggestions') },
)

export const delete_suggestions = defineTable(
  'delete_suggestions',
  {
    id: c.text().primaryKey(),
    user_id: c.id<AccountId>(),
    item_id: c.id<NoteId>().notNull(),
    related_item_id: c.id<NoteId>(),
    reason: c.text(),
    detail: c.text(),
    source: c.text(),
    status: c.text(),
    ...rowTimes,
  },
  { sync: fromServer('delete_suggestions') },
)

export const fendleSuggestions = defineTable(
  'category_suggestions',
  {
    id: c.text().primaryKey(),
    name: c.text(),
    parent_category_id: c.id<FendleId>(),
    source: c.text(),
    source_item_id: c.id<NoteId>(),
    status: c.text(),
    ...rowTimes,
  },
  { sync: fromServer('category_suggestions') },
)

/**
 * Shared fendles suggested for a note. The note isn't filed there automatically, because others
 * could then read it.
 */
export const shared_fendle_suggestions = defineTable(
  'shared_fendle_suggestions',
  {
    id: c.text().primaryKey(),
    item_id: c.id<NoteId>().notNull(),
    category_id: c.id<FendleId>().notNull(),
    dismissed_at: c.time(),
    taken_at: c.time(),
  },
  { sync: fromServer('shared_fendle_suggestions') },
)
