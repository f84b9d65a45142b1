import { c } from './column'
import { defineTable } from './defineTable'
import { fromServer } from './fromServer'
import { rowTimes } from './rowTimes'

/** The notes. */
export const items = defineTable(
  'items',
  {
    id: c.text().primaryKey(),
    user_id: c.text().notNull(),
    content: c.text().notNull(),
    title: c.text(),
    title_source: c.text(),
    source: c.text().notNull(),
    status: c.text().notNull().default('open'),
    due_at: c.time(),
    due_all_day: c.boolean().notNull().default(false),
    due_basis: c.text(),
    lat: c.real(),
    lng: c.real(),
    place_label: c.text(),
    google_place_id: c.text(),
    recurrence: c.text(),
    snoozed_until: c.time(),
    scheduled_for: c.time(),
    ends_at: c.time(),
    parent_item_id: c.text(),
    pinned_at: c.time(),
    location_text: c.text(),
    classification_status: c.text().notNull().default('pending'),
    classification_is_guess: c.boolean().notNull().default(false),
    processing_step: c.text(),
    classification_confidence: c.real(),
    recurring_parent_id: c.text(),
    source_url: c.text(),
    enrichment: c.json(),
    source_status: c.text(),
    membership_revision: c.integer(),
    restore_review_id: c.text(),
    fendle_suggestions: c.json(),
    import_id: c.text(),
    client_updated_at: c.time().notNull(),
    ...rowTimes,
  },
  {
    indexes: [
      { name: 'items_user_updated_idx', columns: ['user_id', 'updated_at'] },
      { name: 'items_user_due_idx', columns: ['user_id', 'due_at'] },
      { name: 'items_user_scheduled_idx', columns: ['user_id', 'scheduled_for'] },
      { name: 'items_classification_status_idx', columns: ['classification_status'] },
      { name: 'items_parent_idx', columns: ['parent_item_id'] },
      { name: 'items_status_idx', columns: ['status', 'updated_at'] },
      { name: 'items_deleted_created_idx', columns: ['deleted_at', 'created_at'] },
      { name: 'items_deleted_updated_idx', columns: ['deleted_at', 'updated_at'] },
      {
        name: 'items_coords_idx',
        columns: ['lat', 'lng'],
        where: '`lat` IS NOT NULL AND `deleted_at` IS NULL',
      },
      {
        name: 'items_pinned_idx',
        columns: ['pinned_at'],
        where: '`pinned_at` IS NOT NULL AND `deleted_at` IS NULL',
      },
    ],
    sync: fromServer('items'),
  },
)
