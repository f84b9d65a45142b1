import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { c } from '@fendles/core/schema/column'
import { defineTable } from '@fendles/core/schema/defineTable'
import { Sql } from '@fendles/core/schema/sql'

/** The client's own named facts and the device's settings for this library. */
export const client_state = defineTable('client_state', {
  name: c.text().primaryKey(),
  value: c.text(),
})

/** What was already carried over from older library files. */
export const carried_changes = defineTable('carried_changes', {
  op_id: c.text().primaryKey(),
  source_file: c.text(),
  carried_at: c.time(),
})

/** Operations that the server refused, or that could never be sent. */
export const refused_writes = defineTable('refused_writes', {
  op_id: c.text().primaryKey(),
  entity: c.text(),
  entity_id: c.text(),
  op: c.text(),
  payload: c.json(),
  client_updated_at: c.time(),
  reason: c.text(),
  code: c.text(),
  message: c.text(),
  result: c.json(),
  refused_at: c.time(),
  seen_at: c.time(),
})

/** What its `reason` may be. */
export type RefusalReason = 'server_refused' | 'server_error' | 'not_understood' | 'never_queued'

/** Failed sends of operations in the sync engine's queue. */
export const upload_attempts = defineTable('upload_attempts', {
  op_id: c.text().primaryKey(),
  attempts: c.integer().notNull().default(0),
  last_error: c.text(),
})

/** Operations of bulk writes, waiting beside the sync engine's queue. */
export const bulk_ops = defineTable(
  'bulk_ops',
  {
    op_id: c.text().primaryKey(),
    entity: c.text().notNull(),
    entity_id: c.text().notNull(),
    op: c.text().notNull(),
    payload: c.json().notNull(),
    client_updated_at: c.time().notNull(),
    created_at: c.time().notNull(),
    event_key: c.text(),
    row_key: c.text(),
    attempts: c.integer().notNull().default(0),
    last_error: c.text(),
  },
  {
    indexes: [
      { name: 'bulk_ops_order_idx', columns: ['created_at', 'op_id'] },
      {
        name: 'bulk_ops_event_idx',
        columns: ['event_key', 'op_id'],
        where: Sql`\`event_key\` IS NOT NULL`,
      },
      {
        name: 'bulk_ops_row_idx',
        columns: ['row_key', 'op_id'],
        where: Sql`\`row_key\` IS NOT NULL`,
      },
    ],
  },
)

/** Updates of note documents that the server hasn't confirmed yet. */
export const note_text_updates = defineTable(
  'note_text_updates',
  {
    id: c.text().primaryKey(),
    item_id: c.id<NoteId>().notNull(),
    update_bytes: c.blob().notNull(),
    created_at: c.time().notNull(),
  },
  {
    indexes: [{ name: 'note_text_updates_item_idx', columns: ['item_id', 'created_at', 'id'] }],
  },
)

/** The device's document of each note's text. */
export const note_text_docs = defineTable('note_text_docs', {
  item_id: c.id<NoteId>().primaryKey(),
  state: c.blob().notNull(),
  updated_at: c.time(),
})

/** Files and recorded sounds that the server has yet to get. Their bytes lie in the account's folder. */
export const files_to_send = defineTable(
  'files_to_send',
  {
    id: c.text().primaryKey(),
    /** "attachment" or "recording", which is that of the same id. */
    belongs_to: c.text().notNull(),
    item_id: c.id<NoteId>().notNull(),
    kind: c.text().notNull(),
    mime: c.text().notNull(),
    filename: c.text(),
    byte_size: c.integer().notNull(),
    /** It stands among the note's words. */
    display_inline: c.boolean().notNull().default(false),
    /** The words that are saved don't have it yet. */
    waits_for_reference: c.boolean().notNull().default(false),
    width: c.integer(),
    height: c.integer(),
    duration_sec: c.real(),
    /** What the codes in a picture say. */
    findings: c.json(),
    /** "failed": only the person can make it go on. */
    state: c.text().notNull().default('waiting'),
    /** In the words that the person reads. */
    last_error: c.text(),
    created_at: c.time().notNull(),
    updated_at: c.time().notNull(),
  },
  { indexes: [{ name: 'files_to_send_item_idx', columns: ['item_id'] }] },
)

/**
 * The files of other people's notes that are kept in the account's folder. They may stay as long as
 * one of the shares through which they came still holds.
 */
export const kept_originals = defineTable('kept_originals', {
  /** Where the file lies in the folder. */
  id: c.text().primaryKey(),
  note_id: c.id<NoteId>().notNull(),
  byte_version: c.text().notNull(),
  grant_ids: c.json().notNull(),
})

/** Moves of notes between fendles, by the operation that tells the server. */
export const note_fendle_moves = defineTable(
  'note_fendle_moves',
  {
    op_id: c.text().primaryKey(),
    item_id: c.id<NoteId>().notNull(),
    before_category_ids: c.json().notNull(),
    after_category_ids: c.json().notNull(),
    /** How the note was classified before. */
    status_before: c.text().notNull(),
    was_guess: c.boolean().notNull(),
    state: c.text().notNull().default('pending'),
    /** The note's `membership_revision` by the server's answer. */
    acknowledged_revision: c.integer(),
    /** Where the note is, if the server refused because that had changed. */
    fendles_changed_to: c.json(),
    refused_code: c.text(),
    last_error: c.text(),
    seen_at: c.time(),
    created_at: c.time().notNull(),
  },
  { indexes: [{ name: 'note_fendle_moves_item_idx', columns: ['item_id', 'created_at'] }] },
)

/** Everything that the deletion of a fendle changed, so that it can be put back. */
export const fendle_delete_receipts = defineTable('fendle_delete_receipts', {
  /** The operations by which the server hears of it: the last one, and the first. */
  op_id: c.text().primaryKey(),
  first_op_id: c.text().notNull(),
  category_id: c.id<FendleId>().notNull(),
  /** What the server needs to put it back. */
  restore: c.json().notNull(),
  /** The server may have heard of it. */
  is_sent: c.boolean().notNull().default(false),
  created_at: c.time().notNull(),
})

/** The notes and fendles that changed since `countFendles` looked at them. Triggers note them. */
export const uncounted_rows = defineTable('uncounted_rows', { id: c.text().primaryKey() })

/** The notes that it counted, with each fendle that they are on. */
export const counted_notes = defineTable(
  'counted_notes',
  {
    id: c.integer().primaryKey(),
    note_id: c.id<NoteId>().notNull(),
    fendle_id: c.id<FendleId>().notNull(),
  },
  {
    indexes: [
      { name: 'counted_notes_fendle_idx', columns: ['fendle_id', 'note_id'] },
      { name: 'counted_notes_note_idx', columns: ['note_id'] },
    ],
  },
)

/** The notes in each fendle and all that lies in it, as `countFendles` found them. */
export const fendle_counts = defineTable('fendle_counts', {
  fendle_id: c.id<FendleId>().primaryKey(),
  notes: c.integer().notNull(),
  /** When one of them last changed. */
  last_activity_at: c.time(),
})

/** The newest things that the person did in the library. */
export const activity_log = defineTable('activity_log', {
  id: c.text().primaryKey(),
  kind: c.text().notNull(),
  label: c.text(),
  item_id: c.id<NoteId>(),
  result_count: c.integer(),
  created_at: c.time().notNull(),
})
