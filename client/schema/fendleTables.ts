import { c } from './column'
import { defineTable } from './defineTable'
import { fromServer } from './fromServer'
import { rowTimes } from './rowTimes'

/** The fendles. */
export const categories = defineTable(
  'categories',
  {
    id: c.text().primaryKey(),
    user_id: c.text().notNull(),
    name: c.text().notNull(),
    parent_id: c.text(),
    description: c.text(),
    color: c.text(),
    icon: c.text(),
    sort_order: c.integer().notNull().default(0),
    pinned_at: c.time(),
    client_updated_at: c.time(),
    ...rowTimes,
  },
  {
    indexes: [{ name: 'categories_parent_idx', columns: ['parent_id'] }],
    sync: fromServer('categories'),
  },
)

/** Notes on fendles. */
export const item_categories = defineTable(
  'item_categories',
  {
    id: c.text().primaryKey(),
    item_id: c.text().notNull(),
    category_id: c.text().notNull(),
    assigned_by: c.text(),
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

/** Things on fendles. */
export const entity_categories = defineTable(
  'entity_categories',
  {
    id: c.text().primaryKey(),
    entity_id: c.text().notNull(),
    category_id: c.text().notNull(),
    assigned_by: c.text(),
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
    user_id: c.text().notNull(),
    name: c.text().notNull(),
    filters: c.json(),
    client_updated_at: c.time(),
    ...rowTimes,
  },
  { sync: fromServer('smart_fendles') },
)

/** Named layouts of the account, such as the order of its home page. */
export const account_layouts = defineTable(
  'account_layouts',
  {
    id: c.text().primaryKey(),
    user_id: c.text().notNull(),
    name: c.text().notNull(),
    value: c.json(),
    client_updated_at: c.time(),
    created_at: c.time(),
    updated_at: c.time(),
  },
  { sync: fromServer('account_layouts') },
)
