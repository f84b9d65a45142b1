import { z } from 'zod'
import { type AccountId, type NoteId, noteIdSchema } from '../ids/recordId'
import { c } from './column'
import { defineTable } from './defineTable'
import { fromServer } from './fromServer'
import { rowTimes } from './rowTimes'
import { Sql } from './sql'

const itemStatusSchema = z.enum(['open', 'done', 'archived'])
export type NoteStatus = z.infer<typeof itemStatusSchema>

export const notes = defineTable(
  'items',
  {
    id: c.id<NoteId>().primaryKey(),
    user_id: c.id<AccountId>().notNull(),
    title: c.text().writable(),
    title_source: c.text(),
    source: c.text().notNull().writable(),
    status: c.text().notNull().default('open').writableAs(itemStatusSchema),
    due_at: c.time().writable(),
    due_all_day: c.boolean().notNull().default(false).writable(),
    due_basis: c.text(),
    lat: c.real(),
    lng: c.real(),
    place_label: c.text(),
    google_place_id: c.text(),
    recurrence: c.text(),
    snoozed_until: c.time(),
    scheduled_for: c.time().writable(),
    ends_at: c.time().writable(),
    parent_item_id: c.id<NoteId>().writableAs(noteIdSchema.nullable()),
    pinned_at: c.time().writable(),
    location_text: c.text(),
    classification_status: c.text().notNull().default('pending'),
    classification_is_guess: c.boolean().notNull().default(false),
    processing_step: c.text(),
    classification_confidence: c.real(),
    recurring_parent_id: c.id<NoteId>(),
    source_url: c.text(),
    enrichment: c.json(),
    source_status: c.text(),
    /** Increases when the note's fendles change. */
    membership_revision: c.integer(),
    /** Set while the person still has to choose which of the note's tasks to restore with it. */
    restore_review_id: c.text(),
    fendle_suggestions: c.json(),
    import_id: c.text(),
    /**
     * When the text was last changed on a device. Dates such as "Thursday" in the text are relative to it, so pinning,
     * filing or archiving a note or ticking its checkboxes doesn't change it.
     */
    client_updated_at: c.time().notNull(),
    ...rowTimes,
    // Must be the last column, because SQLite has to read past a long text to reach later columns.
    content: c.text().notNull().writable(),
  },
  {
    // `deleted_at` is only a condition of these indexes, never a column. Most notes have the same value there, and with
    // an index on such a column, SQLite would choose bad query plans.
    indexes: [
      {
        name: 'items_created_idx',
        // Includes the columns that lists filter by, so that SQLite can skip notes without reading their rows.
        columns: ['created_at', 'id', 'status', 'parent_item_id'],
        where: Sql`\`deleted_at\` IS NULL`,
      },
      {
        name: 'items_parent_idx',
        columns: ['parent_item_id'],
        where: Sql`\`parent_item_id\` IS NOT NULL AND \`deleted_at\` IS NULL`,
      },
      {
        name: 'items_source_url_idx',
        columns: ['source_url'],
        where: Sql`\`source_url\` IS NOT NULL AND \`deleted_at\` IS NULL`,
      },
      {
        name: 'items_archived_idx',
        columns: ['status'],
        where: Sql`\`status\` = 'archived' AND \`deleted_at\` IS NULL`,
      },
      { name: 'items_classification_status_idx', columns: ['classification_status'] },
      {
        name: 'items_coords_idx',
        columns: ['lat', 'lng'],
        where: Sql`\`lat\` IS NOT NULL AND \`deleted_at\` IS NULL`,
      },
      {
        name: 'items_pinned_idx',
        columns: ['pinned_at'],
        where: Sql`\`pinned_at\` IS NOT NULL AND \`deleted_at\` IS NULL`,
      },
    ],
    sync: fromServer('items'),
  },
)
