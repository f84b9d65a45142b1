import type { AccountId, FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { c } from '@fendles/core/schema/column'
import { defineTable } from '@fendles/core/schema/defineTable'

// Tables for data that the server stores in addition to a person's library. They aren't synced to devices. Every table
// that is exported here is created by `createLibraryTables`.

/** The text of a note as it last came from the share sheet, without later edits. */
export const share_captures = defineTable('share_captures', {
  id: c.id<NoteId>().primaryKey(),
  share_key: c.text().notNull(),
  revision: c.integer().notNull(),
  content: c.text().notNull(),
})

/**
 * Each note's text, as a Yjs document. For a new note, the device and the server can both create
 * this document. They must start from the same text, or merging their documents would duplicate it.
 */
export const note_documents = defineTable('note_documents', {
  id: c.id<NoteId>().primaryKey(),
  revision: c.integer().notNull().default(0),
  /** When the text last changed, if the note's row hasn't been updated since. */
  row_behind_since: c.time(),
  /** When the text last changed, if the copy that devices download hasn't been updated since. */
  download_behind_since: c.time(),
  /** When the text or the note's tasks last changed, if they haven't been compared since. */
  tasks_behind_since: c.time(),
  /** When the title was written, even if it was sent later. Null if that isn't known. */
  title_written_at: c.time(),
  /** The name that was last given automatically to checklists without a heading. */
  list_name: c.text(),
  /** When the text last changed or the note was restored, if no search for links and mentions was scheduled since. */
  reading_behind_since: c.time(),
  state: c.blob().notNull(),
})

/**
 * What one person did in a shared note. The row's id combines `note_id` and `user_id`. The row is kept when the person
 * leaves, because their text is kept too.
 */
export const note_writers = defineTable(
  'note_writers',
  {
    id: c.text().primaryKey(),
    note_id: c.id<NoteId>().notNull(),
    user_id: c.id<AccountId>().notNull(),
    /**
     * The Yjs client ids under which this person writes in the note. Empty for the owner, to whom
     * all other ids belong.
     */
    writer_ids: c.json().notNull(),
    /** The person's deletions, as a Yjs update without any new text. */
    removed: c.blob().notNull(),
    /** When the person last wrote, if the note's other people haven't been notified since. */
    untold_since: c.time(),
  },
  { indexes: [{ name: 'note_writers_note_idx', columns: ['note_id'] }] },
)

/** How an accepted task action changed a note's document. The row's id combines `action_id` and `note_id`. */
export const task_receipts = defineTable(
  'task_receipts',
  {
    id: c.text().primaryKey(),
    note_id: c.id<NoteId>().notNull(),
    action_id: c.text().notNull(),
    /**
     * The server's Yjs clock in the document after the action. A device with a lower clock doesn't have the change yet.
     */
    sequence: c.integer().notNull(),
    receipt: c.json().notNull(),
  },
  { indexes: [{ name: 'task_receipts_note_idx', columns: ['note_id', 'sequence'] }] },
)

/** Tasks that were deleted because somebody deleted their line in a note. They are restored if the line comes back. */
export const removed_lines = defineTable('removed_lines', {
  id: c.id<ThingId>().primaryKey(),
  /** If the task's own `deleted_at` differs, the task was restored or deleted again since. */
  deleted_at: c.time().notNull(),
})

/** When somebody last changed a thing or a part of it. */
export const thing_changes = defineTable('thing_changes', {
  id: c.id<ThingId>().primaryKey(),
  changed_at: c.time().notNull(),
})

/** New fendles that weren't saved, because a fendle with the same name already existed (`kept_id`). */
export const fendle_twins = defineTable('fendle_twins', {
  id: c.id<FendleId>().primaryKey(),
  kept_id: c.id<FendleId>().notNull(),
})

/** What is needed to undo a merge of two notes. The row has the same id as the suggestion. */
export const accepted_merges = defineTable('accepted_merges', {
  id: c.text().primaryKey(),
  title_before: c.text(),
  content_before: c.text().notNull(),
  title_after: c.text(),
  content_after: c.text().notNull(),
  /** The things that the merge linked to the remaining note. */
  linked_ids: c.json().notNull(),
  /** The ids of everything else that was moved to the remaining note. */
  moved_ids: c.json().notNull().default('{}'),
  accepted_at: c.time().notNull(),
  undone_at: c.time(),
})

/** The text in which an AI model has already found what a note mentions. */
export const asked_mentions = defineTable('asked_mentions', {
  id: c.id<NoteId>().primaryKey(),
  text_hash: c.text().notNull(),
})

/**
 * Notes for which an AI model has already searched the page, files and recordings for text to add.
 */
export const asked_offers = defineTable('asked_offers', {
  id: c.id<NoteId>().primaryKey(),
  /**
   * The page's address and the kinds of text that the model got, such as "whole page". If either
   * changes, the model is asked again.
   */
  asked_of: c.text().notNull(),
})

/** The details from which an AI model has already chosen a thing's keywords. */
export const asked_things = defineTable('asked_things', {
  id: c.id<ThingId>().primaryKey(),
  text_hash: c.text().notNull(),
})

/** Links to things that weren't restored together with their note. The person chooses which to restore. */
export const restore_reviews = defineTable('restore_reviews', {
  id: c.text().primaryKey(),
  note_id: c.id<NoteId>().notNull(),
  /** The links to things, each with the time when its note was deleted. */
  links: c.json().notNull(),
})

/**
 * Who could see a note until it was deleted, or moved by somebody else than its writer. If the note comes back by itself,
 * or the move is undone, only these people see it again.
 */
export const last_readers = defineTable('last_readers', {
  id: c.id<NoteId>().primaryKey(),
  note_id: c.id<NoteId>().notNull(),
  /** The ids of the people, and of all shares through which they or somebody invited could see the note. */
  readers: c.json().notNull(),
})

/** The text of the page that a note was made from. It can be too long for devices. */
export const source_words = defineTable('source_words', {
  id: c.id<NoteId>().primaryKey(),
  note_id: c.id<NoteId>().notNull(),
  blocks: c.json().notNull(),
  /** From the page's structured data. */
  recipes: c.json(),
  /** Whether to expect a recipe on the page, even if none can be read. */
  is_recipe: c.boolean().notNull().default(false),
})

/**
 * The text of a file in a note. The row has the same id as the file. It is missing until the first attempt to read the
 * file has ended.
 */
export const file_words = defineTable('file_words', {
  id: c.text().primaryKey(),
  item_id: c.id<NoteId>().notNull(),
  /** "reading" while a file is being read again. */
  status: c.text().notNull(),
  /** The text as recognized, or as corrected by the person. */
  words: c.text().notNull(),
  /** What a picture shows, according to an AI model. */
  description: c.text(),
  /** Why there is no text, or how much of the file was read, as shown to the person. */
  problem: c.text(),
  /** The offset in the text at which each page of a document begins. */
  pages: c.json(),
})

/**
 * The recipes found in a note's file or text without AI. The row has the same id as the file or the note. Texts without
 * any sign of a recipe have no row.
 */
export const read_texts = defineTable(
  'read_texts',
  {
    id: c.text().primaryKey(),
    note_id: c.id<NoteId>().notNull(),
    text_hash: c.text().notNull(),
    /** The version of the rules that read the text. 0 if it hasn't been read yet. */
    reader: c.integer().notNull(),
    recipes: c.json().notNull(),
  },
  { indexes: [{ name: 'read_texts_note_idx', columns: ['note_id'] }] },
)

/**
 * Which saved recipe was read from which note. The note's page, files or text can contain several recipes, so the row's
 * id combines the note's id, `recipe_key` and `recipe_id`. Two recipes can have the same key after one was renamed.
 */
export const recipe_origins = defineTable(
  'recipe_origins',
  {
    id: c.text().primaryKey(),
    note_id: c.id<NoteId>().notNull(),
    recipe_key: c.text().notNull(),
    recipe_id: c.id<ThingId>().notNull(),
    /** The latest version of the recipe that was read from this note. */
    version_id: c.text().notNull(),
    /**
     * The version of the source that was read last. Empty if it must be read again. If `version_id` doesn't contain its
     * changes yet, this is only the version's `contentHashOf`.
     */
    source_version: c.text().notNull(),
  },
  {
    indexes: [
      { name: 'recipe_origins_note_idx', columns: ['note_id'] },
      { name: 'recipe_origins_recipe_idx', columns: ['recipe_id'] },
    ],
  },
)

/**
 * Pictures from web pages that are stored for a note. The row's id is secret: anybody who knows it can open the
 * picture.
 */
export const kept_pictures = defineTable(
  'kept_pictures',
  {
    id: c.text().primaryKey(),
    note_id: c.id<NoteId>().notNull(),
    address: c.text().notNull(),
    mime: c.text().notNull(),
  },
  { indexes: [{ name: 'kept_pictures_note_idx', columns: ['note_id', 'address'] }] },
)

/** Pictures from web pages that are stored for a thing. The row's id combines `thing_id` and `picture_id`. */
export const thing_pictures = defineTable(
  'thing_pictures',
  {
    id: c.text().primaryKey(),
    thing_id: c.id<ThingId>().notNull(),
    picture_id: c.text().notNull(),
    address: c.text().notNull(),
    mime: c.text().notNull(),
  },
  { indexes: [{ name: 'thing_pictures_thing_idx', columns: ['thing_id', 'address'] }] },
)

/**
 * The recipes that an AI model found in a note's page, in one of its files or in its own text. The
 * row's id combines the note's id with an id for the page, file or text.
 */
export const asked_recipes = defineTable('asked_recipes', {
  id: c.text().primaryKey(),
  note_id: c.id<NoteId>().notNull(),
  text_hash: c.text().notNull(),
  recipes: c.json().notNull(),
})

/** Changes that the Librarian proposed together. */
export const change_sets = defineTable('change_sets', {
  id: c.text().primaryKey(),
  source: c.text().notNull(),
  /** Must not contain text from the library, because it is kept after that text is deleted. */
  title: c.text(),
  /** For a planned reorganization: how many notes it moves, and how many stay. */
  shape: c.json(),
  /** The conversation in which somebody asked for the changes. */
  thread_id: c.text(),
  created_at: c.time().notNull(),
})

/** A change that the Librarian has proposed or made. Refers to existing notes, fendles and things by their ids. */
export const librarian_acts = defineTable(
  'librarian_acts',
  {
    id: c.text().primaryKey(),
    /** Null for the automatic filing of a new note, which needs no approval. */
    change_set_id: c.text(),
    position: c.integer().notNull(),
    op_type: c.text().notNull(),
    payload: c.json().notNull(),
    /** The affected rows as they were when the change was proposed. */
    seen: c.json().notNull(),
    /** The reason for the proposal: a sentence in a note, stored as its position. */
    because: c.json(),
    /** "proposed", "applied", "undone", "dismissed" by the person, or "declined" if the server withdrew the change. */
    status: c.text().notNull(),
    applied_at: c.time(),
    /** "librarian" if the Librarian made the change by itself. */
    applied_by: c.text(),
    moved: c.integer(),
    created_at: c.time().notNull(),
  },
  {
    indexes: [
      { name: 'librarian_acts_set_idx', columns: ['change_set_id', 'position'] },
      { name: 'librarian_acts_applied_idx', columns: ['applied_at'] },
      { name: 'librarian_acts_status_idx', columns: ['status'] },
    ],
  },
)

/** A note, thing or fendle that a change affected, as it was before and after. */
export const librarian_changes = defineTable(
  'librarian_changes',
  {
    id: c.text().primaryKey(),
    act_id: c.text().notNull(),
    kind: c.text().notNull(),
    subject_id: c.text().notNull(),
    before: c.json(),
    after: c.json(),
    undone_at: c.time(),
  },
  {
    indexes: [
      { name: 'librarian_changes_act_idx', columns: ['act_id', 'id'] },
      { name: 'librarian_changes_subject_idx', columns: ['subject_id'] },
    ],
  },
)

/** When the last pass began in which the Librarian got an answer about this note from an AI model. */
export const librarian_looks = defineTable('librarian_looks', {
  id: c.id<NoteId>().primaryKey(),
  note_id: c.id<NoteId>().notNull(),
  looked_at: c.time().notNull(),
})

/** A batch of notes, with the fendle chosen for each in a reorganization that is being planned. */
export const sorted_notes = defineTable('sorted_notes', {
  id: c.text().primaryKey(),
  run_id: c.text().notNull(),
  sorted: c.json().notNull(),
})

/** Jobs of the Librarian that take longer than a request. */
export const agent_runs = defineTable(
  'agent_runs',
  {
    id: c.text().primaryKey(),
    kind: c.text().notNull(),
    trigger: c.text().notNull(),
    status: c.text().notNull(),
    /** What to do, so that the server can continue after a restart. */
    task: c.json(),
    summary: c.json().notNull(),
    started_at: c.time().notNull(),
    finished_at: c.time(),
  },
  { indexes: [{ name: 'agent_runs_started_idx', columns: ['started_at'] }] },
)

/** The person's latest run of reading the links in older notes. */
export const older_notes_runs = defineTable('older_notes_runs', {
  id: c.text().primaryKey(),
  status: c.text().notNull(),
  summary: c.json().notNull(),
  /** The notes that may be read, in order. Null until they have been searched for, and after the run has ended. */
  note_ids: c.json(),
  finished_at: c.time(),
})

export const chat_threads = defineTable(
  'chat_threads',
  {
    id: c.text().primaryKey(),
    /** Each recipe can have one conversation, which is shown on its page. Null for all other conversations. */
    recipe_id: c.id<ThingId>(),
    title: c.text(),
    created_at: c.time().notNull(),
    updated_at: c.time().notNull(),
  },
  { indexes: [{ name: 'chat_threads_recipe_idx', columns: ['recipe_id'] }] },
)

/** A question with its answer. Both are in one row, so that there can't be two answers. */
export const chat_turns = defineTable(
  'chat_turns',
  {
    /** Generated by the device that asks. The answer's message has the same id. */
    id: c.text().primaryKey(),
    thread_id: c.text().notNull(),
    position: c.integer().notNull(),
    question_id: c.text().notNull(),
    /** Null if the request to stop the answer has arrived, but the question hasn't yet. */
    question: c.text(),
    asked_at: c.time().notNull(),
    note_ids: c.json().notNull().default('[]'),
    answer: c.text().notNull().default(''),
    answered_at: c.time(),
    status: c.text().notNull(),
    error_message: c.text(),
    error_code: c.text(),
    citations: c.json().notNull().default('[]'),
    web_sources: c.json().notNull().default('[]'),
    /**
     * The change set with the changes that were made immediately. Their status is read from there, because they may
     * have been undone since.
     */
    done_set_id: c.text(),
    proposed_set_id: c.text(),
  },
  { indexes: [{ name: 'chat_turns_thread_idx', columns: ['thread_id', 'position'] }] },
)

/** A file attached to a question. The row has the same id as the turn. */
export const chat_attachments = defineTable(
  'chat_attachments',
  {
    id: c.text().primaryKey(),
    thread_id: c.text().notNull(),
    kind: c.text().notNull(),
    name: c.text().notNull(),
  },
  { indexes: [{ name: 'chat_attachments_thread_idx', columns: ['thread_id'] }] },
)

/** The contents of attachments, in a separate table so that listing a conversation doesn't read megabytes. */
export const chat_attachment_contents = defineTable(
  'chat_attachment_contents',
  {
    id: c.text().primaryKey(),
    thread_id: c.text().notNull(),
    media_type: c.text(),
    /** The original file. Null once its text is stored. */
    file: c.blob(),
    words: c.text(),
  },
  { indexes: [{ name: 'chat_attachment_contents_thread_idx', columns: ['thread_id'] }] },
)

/**
 * The code with which notes can be sent for import without signing in. The row has the same id as the account, so each
 * account has at most one.
 */
export const pairing_codes = defineTable('pairing_codes', {
  id: c.id<AccountId>().primaryKey(),
  code_hash: c.text().notNull(),
  expires_at: c.time().notNull(),
})

/** Notes that were sent together for import, with a count for each result. */
export const import_batches = defineTable('import_batches', {
  id: c.text().primaryKey(),
  status: c.text().notNull(),
  /** The hash of the pairing code with which the notes were sent. */
  code_hash: c.text().notNull(),
  makes_fendles: c.boolean().notNull().default(false),
  staged: c.integer().notNull().default(0),
  duplicates: c.integer().notNull().default(0),
  skipped_empty: c.integer().notNull().default(0),
  imported: c.integer().notNull().default(0),
  created_at: c.time().notNull(),
})

/** A note that is waiting to be imported. Importing it removes the row. The note gets the same id. */
export const import_notes = defineTable(
  'import_notes',
  {
    id: c.id<NoteId>().primaryKey(),
    batch_id: c.text().notNull(),
    position: c.integer().notNull(),
    /** The same for all notes with equal titles and text. */
    text_key: c.text().notNull(),
    /** Also the same for notes whose text only differs in formatting. */
    words_key: c.text(),
    title: c.text(),
    /** The note's first folder, as shown to people. */
    folder: c.text().notNull(),
    fendles: c.json().notNull(),
    link: c.text(),
    is_archived: c.boolean().notNull(),
    made_at: c.time().notNull(),
    changed_at: c.time().notNull(),
    content: c.text().notNull(),
  },
  {
    indexes: [
      { name: 'import_notes_batch_idx', columns: ['batch_id', 'position'] },
      { name: 'import_notes_text_idx', columns: ['batch_id', 'text_key'] },
      { name: 'import_notes_words_idx', columns: ['batch_id', 'words_key'] },
      { name: 'import_notes_folder_idx', columns: ['batch_id', 'folder'] },
    ],
  },
)
