import { z } from 'zod'
import { smartFendleFiltersSchema } from '../fendles/smartFendle'
import { isAccountLayoutName } from '../ids/accountLayoutName'
import {
  type AccountId,
  type FendleId,
  fendleIdSchema,
  type NoteId,
  type ThingId,
} from '../ids/recordId'
import { assignedBySchema } from './assignedBy'
import { c } from './column'
import { defineTable } from './defineTable'
import { fromServer } from './fromServer'
import { rowTimes } from './rowTimes'

export const fendles = defineTable(
  'categories',
  {
    id: c.id<FendleId>().primaryKey(),
    user_id: c.id<AccountId>().notNull(),
    name: c.text().notNull().writable(),
    parent_id: c.id<FendleId>().writableAs(fendleIdSchema.nullable()),
    description: c.text().writable(),
    color: c.text().writable(),
    icon: c.text().writable(),
    sort_order: c.integer().notNull().default(0).writable(),
    pinned_at: c.time().writable(),
    client_updated_at: c.time(),
    ...rowTimes,
  },
  {
    indexes: [{ name: 'categories_parent_idx', columns: ['parent_id'] }],
    sync: fromServer('categories'),
  },
)

export const noteFilings = defineTable(
  'item_categories',
  {
    id: c.text().primaryKey(),
    item_id: c.id<NoteId>().notNull(),
    category_id: c.id<FendleId>().notNull().writableAs(fendleIdSchema),
    assigned_by: c.text().writableAs(assignedBySchema),
    ...rowTimes,
  },
  {
    indexes: [
      { name: 'item_categories_item_idx', columns: ['item_id'] },
      { name: 'item_categories_category_idx', columns: ['category_id'] },
    ],
    sync: fromServer('item_categories'),
  },
)

export const thingFilings = defineTable(
  'entity_categories',
  {
    id: c.text().primaryKey(),
    entity_id: c.id<ThingId>().notNull(),
    category_id: c.id<FendleId>().notNull().writableAs(fendleIdSchema),
    assigned_by: c.text().writableAs(assignedBySchema),
    ...rowTimes,
  },
  {
    indexes: [
      { name: 'entity_categories_entity_idx', columns: ['entity_id'] },
      { name: 'entity_categories_category_idx', columns: ['category_id'] },
    ],
    sync: fromServer('entity_categories'),
  },
)

/** Saved filters over the library. */
export const smart_fendles = defineTable(
  'smart_fendles',
  {
    id: c.text().primaryKey(),
    user_id: c.id<AccountId>().notNull(),
    name: c.text().notNull().writableAs(z.string().trim().min(1)),
    filters: c.json().writableAs(smartFendleFiltersSchema),
    client_updated_at: c.time(),
    ...rowTimes,
  },
  { sync: fromServer('smart_fendles') },
)

/** Arrangements the person made, such as the bottom bar. */
export const account_layouts = defineTable(
  'account_layouts',
  {
    id: c.text().primaryKey(),
    user_id: c.id<AccountId>().notNull(),
    name: c
      .text()
      .notNull()
      .writableAs(z.string().refine(isAccountLayoutName, 'Unknown layout name.')),
    value: c.json().writableAs(z.record(z.string(), z.unknown())),
    client_updated_at: c.time(),
    created_at: c.time(),
    updated_at: c.time(),
  },
  { sync: fromServer('account_layouts') },
)
