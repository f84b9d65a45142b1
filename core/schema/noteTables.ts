import { z } from 'zod'
import {
  type AccountId,
  type NoteId,
  noteIdSchema,
  type ThingId,
  thingIdSchema,
} from '../ids/recordId'
import { SPEAKER_NAME_MAX_LENGTH } from '../limits/limits'
import { timestampSchema } from '../wire/timestamp'
import { c } from './column'
import { defineTable } from './defineTable'
import { fromServer } from './fromServer'
import { rowTimes } from './rowTimes'

const notNegative = z.int().nonnegative().nullable()

/**
 * Links between notes and the things they mention. The `anchor_…` columns mark the words in the
 * note's text that mention the thing.
 */
export const thingLinks = defineTable(
  'item_entities',
  {
    id: c.text().primaryKey(),
    item_id: c.id<NoteId>().notNull(),
    entity_id: c.id<ThingId>().notNull().writableAs(thingIdSchema),
    created_by: c.text(),
    anchor_start: c.integer().writableAs(notNegative),
    anchor_end: c.integer().writableAs(notNegative),
    anchor_hash: c.text().writable(),
    anchor_text: c.text().writable(),
    /** For a task, the permanent id of the first character of its checkbox. */
    line_char: c.text().writable(),
    found_in: c.text(),
    found_in_attachment_id: c.text(),
    ...rowTimes,
  },
  {
    indexes: [
      { name: 'item_entities_item_idx', columns: ['item_id'] },
      // A task belongs to the first note that it was linked to. This order of columns makes finding that note fast.
      {
        name: 'item_entities_entity_idx',
        columns: ['entity_id', 'created_at', 'item_id', 'deleted_at'],
      },
    ],
    sync: fromServer('item_entities'),
  },
)

export const attachments = defineTable(
  'attachments',
  {
    id: c.text().primaryKey(),
    item_id: c.id<NoteId>().notNull(),
    kind: c.text().notNull().default('file'),
    mime: c.text().notNull().default('application/octet-stream'),
    filename: c.text(),
    byte_size: c.integer(),
    width: c.integer(),
    height: c.integer(),
    duration_sec: c.real(),
    /** Whether the file is part of the note's text. */
    display_inline: c.boolean().notNull().default(false),
    created_at: c.time(),
    deleted_at: c.time(),
  },
  {
    indexes: [{ name: 'attachments_item_idx', columns: ['item_id'] }],
    sync: fromServer('attachments'),
  },
)

export const recordings = defineTable(
  'recordings',
  {
    id: c.text().primaryKey(),
    item_id: c.id<NoteId>().notNull().writableAs(noteIdSchema),
    recorded_at: c.time().writableAs(timestampSchema),
    duration_ms: c.integer().writableAs(notNegative),
    peaks: c.json().writableAs(z.array(z.number()).max(4096).nullable()),
    /** How much of the recording the live transcript covers. */
    live_words: c
      .text()
      .notNull()
      .default('none')
      .writableAs(z.enum(['all', 'some', 'none'])),
    live_words_end_ms: c.integer().writableAs(notNegative),
    note_is_draft: c.boolean().notNull().default(false).writable(),
    audio_uploaded: c.boolean().notNull().default(false),
    transcript_status: c.text().notNull().default('waiting'),
    transcript_error: c.text(),
    transcript_text: c.text(),
    transcript_words: c.json(),
    speaker_count: c.integer(),
    language_code: c.text(),
    /** When the server added the transcript to the note's text. */
    text_step_at: c.time(),
    /** Keyed by speaker id. */
    speaker_names: c
      .json()
      .writableAs(z.record(z.string(), z.string().max(SPEAKER_NAME_MAX_LENGTH))),
    ...rowTimes,
  },
  {
    indexes: [{ name: 'recordings_item_idx', columns: ['item_id'] }],
    sync: fromServer('recordings'),
  },
)

export const note_sources = defineTable(
  'note_sources',
  {
    id: c.text().primaryKey(),
    item_id: c.id<NoteId>().notNull(),
    kind: c.text(),
    platform: c.text(),
    url: c.text(),
    open_url: c.text(),
    author: c.json(),
    published_at: c.time(),
    title: c.text(),
    caption: c.text(),
    media: c.json(),
    duration_sec: c.real(),
    language: c.text(),
    read_status: c.text(),
    failure_code: c.text(),
    transcript: c.json(),
    image_text: c.json(),
    summary: c.json(),
    read_at: c.time(),
    links_settled_at: c.time(),
    ...rowTimes,
  },
  {
    indexes: [{ name: 'note_sources_item_idx', columns: ['item_id'] }],
    sync: fromServer('note_sources'),
  },
)

/** Things that the server found mentioned in a note. */
export const named_things = defineTable(
  'named_things',
  {
    id: c.text().primaryKey(),
    item_id: c.id<NoteId>().notNull(),
    said_as: c.text(),
    kind: c.text(),
    ordinal: c.integer(),
    at: c.json(),
    status: c.text(),
    match: c.json(),
    entity_id: c.id<ThingId>(),
    verdict: c.text(),
    verdict_url: c.text(),
    rejected_urls: c.json(),
    decided_by: c.text(),
    ...rowTimes,
  },
  {
    indexes: [
      { name: 'named_things_item_idx', columns: ['item_id'] },
      { name: 'named_things_entity_idx', columns: ['entity_id'] },
    ],
    sync: fromServer('named_things'),
  },
)

/** Offers to add text from a note's source to the note. */
export const keep_offers = defineTable(
  'keep_offers',
  {
    id: c.text().primaryKey(),
    item_id: c.id<NoteId>().notNull(),
    status: c.text(),
    blocks: c.json(),
    from: c.text(),
    hint_shown_at: c.time(),
    seen_at: c.time(),
    ...rowTimes,
  },
  {
    indexes: [{ name: 'keep_offers_item_idx', columns: ['item_id'] }],
    sync: fromServer('keep_offers'),
  },
)

export const note_related = defineTable(
  'note_related',
  {
    id: c.text().primaryKey(),
    item_id: c.id<NoteId>().notNull(),
    related_id: c.id<NoteId>().notNull(),
    rank: c.integer(),
    reason_type: c.text(),
    reason_label: c.text(),
    saved_at: c.time(),
    picture: c.json(),
    ...rowTimes,
  },
  {
    indexes: [{ name: 'note_related_item_idx', columns: ['item_id'] }],
    sync: fromServer('note_related'),
  },
)

/** Pairs of notes that the person linked or marked as not related. */
export const note_pairs = defineTable(
  'note_pairs',
  {
    id: c.text().primaryKey(),
    item_a: c.id<NoteId>().notNull(),
    item_b: c.id<NoteId>().notNull(),
    kind: c.text(),
    ...rowTimes,
  },
  {
    indexes: [
      { name: 'note_pairs_a_idx', columns: ['item_a'] },
      { name: 'note_pairs_b_idx', columns: ['item_b'] },
    ],
    sync: fromServer('note_pairs'),
  },
)

/** Changes the server made to a note's text. Each can be undone. */
export const note_text_changes = defineTable(
  'note_text_changes',
  {
    id: c.text().primaryKey(),
    item_id: c.id<NoteId>().notNull(),
    recording_id: c.text(),
    kind: c.text(),
    before_content: c.text(),
    after_content: c.text(),
    undone_at: c.time().writable(),
    dismissed_at: c.time().writable(),
    ...rowTimes,
  },
  {
    indexes: [{ name: 'note_text_changes_item_idx', columns: ['item_id'] }],
    sync: fromServer('note_text_changes'),
  },
)

/**
 * A note's text document as the person last saw it, so that the app can show what others have
 * changed since.
 */
export const note_looks = defineTable(
  'note_looks',
  {
    id: c.id<NoteId>().primaryKey(),
    user_id: c.id<AccountId>(),
    note_id: c.id<NoteId>().notNull(),
    state: c.text().writableAs(z.base64()),
    looked_at: c.time().writableAs(timestampSchema),
    updated_at: c.time(),
  },
  { sync: fromServer('note_looks') },
)

/** The server's copy of a note's text document, as base64. Downloaded last because of its size. */
export const note_doc_downloads = defineTable(
  'note_doc_downloads',
  {
    id: c.text().primaryKey(),
    note_id: c.id<NoteId>().notNull(),
    state: c.text(),
  },
  {
    indexes: [{ name: 'note_doc_downloads_note_idx', columns: ['note_id'] }],
    sync: fromServer('note_doc_downloads', 3),
  },
)

/** Our server never adds rows to this table. */
export const imports = defineTable(
  'imports',
  { id: c.text().primaryKey() },
  { sync: fromServer('imports') },
)
