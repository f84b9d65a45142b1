import type { AccountId, FendleId, NoteId } from '../ids/recordId'
import { c } from './column'
import { defineTable } from './defineTable'
import { fromServer } from './fromServer'

/** Which notes of other people the account may see. Downloaded first, because notes missing here aren't shown. */
export const shared_note_access = defineTable(
  'shared_note_access',
  {
    id: c.text().primaryKey(),
    note_id: c.id<NoteId>().notNull(),
    user_id: c.id<AccountId>(),
    owner_id: c.id<AccountId>(),
    role: c.text(),
    access_revision: c.integer(),
    /** The shares through which the account sees the note. */
    grant_ids: c.json(),
  },
  { sync: fromServer('shared_note_access', 1) },
)

/** Notes that others share with the account. */
export const shared_note_copies = defineTable(
  'shared_note_copies',
  {
    id: c.id<NoteId>().primaryKey(),
    owner_id: c.id<AccountId>(),
    title: c.text(),
    content: c.text(),
    source: c.text(),
    access_revision: c.integer(),
    created_at: c.time(),
    updated_at: c.time(),
  },
  { sync: fromServer('shared_note_copies') },
)

/** Files and recordings of shared notes. */
export const shared_note_details = defineTable(
  'shared_note_details',
  {
    id: c.id<NoteId>().primaryKey(),
    owner_id: c.id<AccountId>(),
    access_revision: c.integer(),
    content_version: c.text(),
    details: c.json(),
    updated_at: c.time(),
  },
  { sync: fromServer('shared_note_details') },
)

export const share_people = defineTable(
  'share_people',
  {
    id: c.text().primaryKey(),
    user_id: c.id<AccountId>(),
    name: c.text(),
    picture_url: c.text(),
    role: c.text(),
    note_id: c.id<NoteId>(),
    fendle_id: c.id<FendleId>(),
  },
  {
    indexes: [
      { name: 'share_people_note_idx', columns: ['note_id'] },
      { name: 'share_people_fendle_idx', columns: ['fendle_id'] },
      { name: 'share_people_user_idx', columns: ['user_id'] },
    ],
    sync: fromServer('share_people'),
  },
)

export const shared_fendle_access = defineTable(
  'shared_fendle_access',
  {
    id: c.text().primaryKey(),
    fendle_id: c.id<FendleId>().notNull(),
    role: c.text(),
    access_revision: c.integer(),
  },
  { sync: fromServer('shared_fendle_access', 1) },
)

/** Fendles that others share with the account. */
export const shared_fendle_copies = defineTable(
  'shared_fendle_copies',
  {
    id: c.text().primaryKey(),
    share_id: c.text(),
    fendle_id: c.id<FendleId>().notNull(),
    owner_id: c.id<AccountId>(),
    parent_id: c.id<FendleId>(),
    name: c.text(),
    description: c.text(),
    color: c.text(),
    icon: c.text(),
    sort_order: c.integer(),
    /** Set until the server has copied all notes of the share. */
    notes_arriving: c.boolean(),
    notes_expected: c.integer(),
    access_revision: c.integer(),
  },
  {
    indexes: [{ name: 'shared_fendle_copies_fendle_idx', columns: ['fendle_id'] }],
    sync: fromServer('shared_fendle_copies'),
  },
)

/**
 * Other people's notes on shared fendles, and the account's own notes on other people's fendles.
 * A row's `id` is the `pairId` of the note and the fendle.
 */
export const shared_fendle_links = defineTable(
  'shared_fendle_links',
  {
    id: c.text().primaryKey(),
    item_id: c.id<NoteId>().notNull(),
    fendle_id: c.id<FendleId>().notNull(),
    owner_id: c.id<AccountId>(),
    updated_at: c.time(),
  },
  {
    indexes: [
      { name: 'shared_fendle_links_item_idx', columns: ['item_id'] },
      { name: 'shared_fendle_links_fendle_idx', columns: ['fendle_id'] },
    ],
    sync: fromServer('shared_fendle_links'),
  },
)

/** Who typed and deleted what in a note. A row's `id` is the `pairId` of the note and the person. */
export const note_people_actions = defineTable(
  'note_people_actions',
  {
    id: c.text().primaryKey(),
    note_id: c.id<NoteId>(),
    user_id: c.id<AccountId>(),
    /**
     * The Yjs client ids under which the person typed. For the note's owner, also the ids of the
     * server, because it writes in the owner's name.
     */
    writer_ids: c.json(),
    /** A Yjs update that contains only the person's deletions, as base64. */
    removed: c.text(),
    changed_at: c.time(),
  },
  {
    indexes: [{ name: 'note_people_actions_note_idx', columns: ['note_id'] }],
    sync: fromServer('note_people_actions'),
  },
)

/**
 * The invitations to the account's own notes and fendles that nobody has answered yet. Devices send the highest revision
 * with each change, so that the server can tell which invitations the person might not know about.
 */
export const open_invitations = defineTable(
  'open_invitations',
  { id: c.text().primaryKey(), revision: c.integer().notNull() },
  { sync: fromServer('open_invitations') },
)

/** How the account lost access to other people's notes and fendles. The row is removed when access is granted again. */
export const ended_shares = defineTable(
  'ended_shares',
  {
    id: c.text().primaryKey(),
    /** "note" or "fendle". */
    kind: c.text().notNull(),
    fendle_name: c.text(),
    owner_id: c.id<AccountId>(),
    owner_name: c.text(),
    reason: c.text().notNull(),
    ended_at: c.time().notNull(),
    /**
     * How many of the account's own notes were on the fendle and its nested fendles. Null instead of 0 if the fendle was
     * only shared as part of another one, which the account still sees.
     */
    note_count: c.integer(),
    /** The nested fendles on which the account left notes: a list of {id, name}. */
    inner_fendles: c.json(),
  },
  { sync: fromServer('ended_shares') },
)
