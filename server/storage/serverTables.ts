import type { AccountId, FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { c } from '@fendles/core/schema/column'
import { defineTable } from '@fendles/core/schema/defineTable'

// What the server remembers of an account beside its library. No device ever sees these rows.

/** How a note was last taken in from a share sheet. The row's id is the note's. */
export const share_captures = defineTable('share_captures', {
  id: c.id<NoteId>().primaryKey(),
  share_key: c.text().notNull(),
  revision: c.integer().notNull(),
  content: c.text().notNull(),
})

/**
 * The document of each note's words. The row's id is the note's. It is made with the note, from the
 * same words as on the device, because only then do the two merge without doubling them.
 */
export const note_documents = defineTable('note_documents', {
  id: c.id<NoteId>().primaryKey(),
  /** Rises with every change. */
  revision: c.integer().notNull().default(0),
  /** When its words last changed, while the note's row has yet to follow. */
  row_behind_since: c.time(),
  /** When its words last changed, while the copy that devices download has yet to follow. */
  download_behind_since: c.time(),
  /** When the words or the tasks of the note last changed, while nobody has compared them. */
  tasks_behind_since: c.time(),
  /** What its lists without a heading were called when their tasks last followed. */
  list_name: c.text(),
  /** When its words last changed, while nobody has read them for links and for what they name. */
  reading_behind_since: c.time(),
  state: c.blob().notNull(),
})

/**
 * What one person did in a note of somebody else, or in an own one that others see. The row's id is
 * the pair of both, and it stays when they leave, as their words do.
 */
export const note_writers = defineTable(
  'note_writers',
  {
    id: c.text().primaryKey(),
    note_id: c.id<NoteId>().notNull(),
    user_id: c.id<AccountId>().notNull(),
    /** The writer numbers that nobody else may use in the note. Empty for its owner, who has the rest. */
    writer_ids: c.json().notNull(),
    /** What they removed: an update of the document that holds nothing else. */
    removed: c.blob().notNull(),
    /** When they last wrote, while the note's people have yet to hear of it. */
    untold_since: c.time(),
  },
  { indexes: [{ name: 'note_writers_note_idx', columns: ['note_id'] }] },
)

/** How an accepted task action changed the document of a note. The row's id is the pair of both. */
export const task_receipts = defineTable(
  'task_receipts',
  {
    id: c.text().primaryKey(),
    note_id: c.id<NoteId>().notNull(),
    action_id: c.text().notNull(),
    /** How far the server had written in the document by then, so later actions have a higher one. */
    sequence: c.integer().notNull(),
    receipt: c.json().notNull(),
  },
  { indexes: [{ name: 'task_receipts_note_idx', columns: ['note_id', 'sequence'] }] },
)

/** Tasks that were deleted because their lines were, so that they come back with them. */
export const removed_lines = defineTable('removed_lines', {
  id: c.id<ThingId>().primaryKey(),
  /** As in the task itself, unless the person deleted that later. */
  deleted_at: c.time().notNull(),
})

/** When somebody last changed a thing, by the clock of their device. The row's id is the thing's. */
export const thing_changes = defineTable('thing_changes', {
  id: c.id<ThingId>().primaryKey(),
  changed_at: c.time().notNull(),
})

/** Fendles that two devices made under one name, and the one that was kept for both. */
export const fendle_twins = defineTable('fendle_twins', {
  id: c.id<FendleId>().primaryKey(),
  kept_id: c.id<FendleId>().notNull(),
})

/** What undoing a merge of two notes needs. The row's id is the suggestion's. */
export const accepted_merges = defineTable('accepted_merges', {
  id: c.text().primaryKey(),
  title_before: c.text(),
  content_before: c.text().notNull(),
  title_after: c.text(),
  content_after: c.text().notNull(),
  /** The things that the merge linked with the note that stayed. */
  linked_ids: c.json().notNull(),
  /** What else the note that stayed took over, by its ids. */
  moved_ids: c.json().notNull().default('{}'),
  accepted_at: c.time().notNull(),
  undone_at: c.time(),
})

/** Of which words of a note a model was asked what they name. The row's id is the note's. */
export const asked_mentions = defineTable('asked_mentions', {
  id: c.id<NoteId>().primaryKey(),
  text_hash: c.text().notNull(),
})

/** Of which source a model was asked what is worth keeping in a note. The row's id is the note's. */
export const asked_offers = defineTable('asked_offers', {
  id: c.id<NoteId>().primaryKey(),
  asked_of: c.text().notNull(),
})

/** By which words a model was asked what kind of thing a saved one is. The row's id is the thing's. */
export const asked_things = defineTable('asked_things', {
  id: c.id<ThingId>().primaryKey(),
  text_hash: c.text().notNull(),
})

/** What a restored note left behind, until the person has chosen from it. */
export const restore_reviews = defineTable('restore_reviews', {
  id: c.text().primaryKey(),
  note_id: c.id<NoteId>().notNull(),
  /** The links to things, each with the time at which its note was deleted. */
  links: c.json().notNull(),
})

/** What a page says that a note was made from: too long for devices. The row's id is the note's. */
export const source_words = defineTable('source_words', {
  id: c.id<NoteId>().primaryKey(),
  note_id: c.id<NoteId>().notNull(),
  blocks: c.json().notNull(),
  /** As the page has them. */
  recipes: c.json(),
  /** Also where it keeps its recipe to itself. */
  is_recipe: c.boolean().notNull().default(false),
})

/** The words in a note's file. The row's id is the file's. There is none before somebody reads it. */
export const file_words = defineTable('file_words', {
  id: c.text().primaryKey(),
  item_id: c.id<NoteId>().notNull(),
  /** "reading" while a file is read once more. */
  status: c.text().notNull(),
  /** As they were read, or as the person put them right. */
  words: c.text().notNull(),
  /** What a picture without words shows. */
  description: c.text(),
  /** Why there are no words, for the person. */
  problem: c.text(),
  /** Where in the words each page of a document begins. */
  pages: c.json(),
})

/**
 * The recipes that rules found in a note's file or in its own words. The row's id is the file's or the
 * note's. Texts without any sign of a recipe have none.
 */
export const read_texts = defineTable(
  'read_texts',
  {
    id: c.text().primaryKey(),
    note_id: c.id<NoteId>().notNull(),
    /** Of the text that was read. */
    text_hash: c.text().notNull(),
    /** Which rules read it. */
    reader: c.integer().notNull(),
    recipes: c.json().notNull(),
  },
  { indexes: [{ name: 'read_texts_note_idx', columns: ['note_id'] }] },
)

/** What became of a recipe in a note's page, files or words. The row's id is the note's with its key. */
export const recipe_origins = defineTable(
  'recipe_origins',
  {
    id: c.text().primaryKey(),
    note_id: c.id<NoteId>().notNull(),
    recipe_key: c.text().notNull(),
    recipe_id: c.id<ThingId>().notNull(),
    /** The last version that was made of it, and what its source said then. */
    version_id: c.text().notNull(),
    source_version: c.text().notNull(),
  },
  {
    indexes: [
      { name: 'recipe_origins_note_idx', columns: ['note_id'] },
      { name: 'recipe_origins_recipe_idx', columns: ['recipe_id'] },
    ],
  },
)

/** Pictures of pages, kept for a note. The row's id is a secret that opens the picture to anybody. */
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

/** The same pictures, and others, as long as a thing has them. The row's id is the pair of both. */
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

/** The recipes that a model read in a free text. The row's id is the note's with the text's place. */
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
  /** Never holds words of the library, as those outlive what they are about. */
  title: c.text(),
  /** Of a planned new shape: what it does with all the notes that it considered. */
  shape: c.json(),
  /** The conversation in which somebody asked for it. */
  thread_id: c.text(),
  created_at: c.time().notNull(),
})

/** What the Librarian proposes or has done. It names notes and fendles by their ids alone. */
export const librarian_acts = defineTable(
  'librarian_acts',
  {
    id: c.text().primaryKey(),
    /** Null for the filing of a new note, which nobody was asked about. */
    change_set_id: c.text(),
    position: c.integer().notNull(),
    op_type: c.text().notNull(),
    payload: c.json().notNull(),
    /** What it would change, as it was when the act was proposed. */
    seen: c.json().notNull(),
    /** Where the words of a note stand that speak for it. */
    because: c.json(),
    status: c.text().notNull(),
    applied_at: c.time(),
    /** "librarian" for what it did by itself. */
    applied_by: c.text(),
    /** How many notes it moved. */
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

/** One row that an act changed, as it was before and as the act left it. */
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

/** When the Librarian last asked a model about a note. The row's id is the note's. */
export const librarian_looks = defineTable('librarian_looks', {
  id: c.id<NoteId>().primaryKey(),
  note_id: c.id<NoteId>().notNull(),
  looked_at: c.time().notNull(),
})

/** Some notes with the places that a new shape has for them, as long as it is being planned. */
export const sorted_notes = defineTable('sorted_notes', {
  id: c.text().primaryKey(),
  run_id: c.text().notNull(),
  sorted: c.json().notNull(),
})

/** Work of the Librarian that takes longer than a device waits. */
export const agent_runs = defineTable(
  'agent_runs',
  {
    id: c.text().primaryKey(),
    kind: c.text().notNull(),
    trigger: c.text().notNull(),
    status: c.text().notNull(),
    /** What to do, for a server that has to take it up again. */
    task: c.json(),
    summary: c.json().notNull(),
    started_at: c.time().notNull(),
    finished_at: c.time(),
  },
  { indexes: [{ name: 'agent_runs_started_idx', columns: ['started_at'] }] },
)

/** The latest time that somebody had the links of older notes read. */
export const older_notes_runs = defineTable('older_notes_runs', {
  id: c.text().primaryKey(),
  status: c.text().notNull(),
  summary: c.json().notNull(),
  /** The notes that it may read, in their order. Null until somebody has looked for them. */
  note_ids: c.json(),
  finished_at: c.time(),
})

/** Conversations with the Librarian. */
export const chat_threads = defineTable(
  'chat_threads',
  {
    id: c.text().primaryKey(),
    /** A recipe has one conversation of its own, which its page shows. */
    recipe_id: c.id<ThingId>(),
    title: c.text(),
    created_at: c.time().notNull(),
    updated_at: c.time().notNull(),
  },
  { indexes: [{ name: 'chat_threads_recipe_idx', columns: ['recipe_id'] }] },
)

/** A question with its answer. Both are one row, so there can't be two answers. */
export const chat_turns = defineTable(
  'chat_turns',
  {
    /** Made by the device that asks. The answer's message has it too. */
    id: c.text().primaryKey(),
    thread_id: c.text().notNull(),
    /** Its place in the conversation. */
    position: c.integer().notNull(),
    question_id: c.text().notNull(),
    /** Null for a turn that was stopped before its question came. */
    question: c.text(),
    asked_at: c.time().notNull(),
    /** The notes that the question points at. */
    note_ids: c.json().notNull().default('[]'),
    answer: c.text().notNull().default(''),
    answered_at: c.time(),
    status: c.text().notNull(),
    error_message: c.text(),
    error_code: c.text(),
    citations: c.json().notNull().default('[]'),
    web_sources: c.json().notNull().default('[]'),
    /** The change set with what was done at once. It says itself what became of each act. */
    done_set_id: c.text(),
    /** The one that waits for the person's word. */
    proposed_set_id: c.text(),
  },
  { indexes: [{ name: 'chat_turns_thread_idx', columns: ['thread_id', 'position'] }] },
)

/** What came with a question. The row's id is the turn's. */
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

/** What stands in them, apart, so that nobody reads megabytes to list a conversation. */
export const chat_attachment_contents = defineTable(
  'chat_attachment_contents',
  {
    id: c.text().primaryKey(),
    thread_id: c.text().notNull(),
    media_type: c.text(),
    /** As it came. Null once its words are read. */
    file: c.blob(),
    words: c.text(),
  },
  { indexes: [{ name: 'chat_attachment_contents_thread_idx', columns: ['thread_id'] }] },
)

/** The code with which somebody may send notes. The row's id is the account's, as each has one at most. */
export const pairing_codes = defineTable('pairing_codes', {
  id: c.id<AccountId>().primaryKey(),
  code_hash: c.text().notNull(),
  expires_at: c.time().notNull(),
})

/** Notes that came in together, and how many of them became what. */
export const import_batches = defineTable('import_batches', {
  id: c.text().primaryKey(),
  status: c.text().notNull(),
  /** Of the code that it came with. */
  code_hash: c.text().notNull(),
  makes_fendles: c.boolean().notNull().default(false),
  staged: c.integer().notNull().default(0),
  duplicates: c.integer().notNull().default(0),
  skipped_empty: c.integer().notNull().default(0),
  imported: c.integer().notNull().default(0),
  created_at: c.time().notNull(),
})

/** A note that waits to come into the library, which takes the row away. It has the row's id there. */
export const import_notes = defineTable(
  'import_notes',
  {
    id: c.id<NoteId>().primaryKey(),
    batch_id: c.text().notNull(),
    position: c.integer().notNull(),
    /** The same for notes with the same title and words. */
    text_key: c.text().notNull(),
    /** The same also for notes whose words are marked in other ways. */
    words_key: c.text(),
    title: c.text(),
    /** The folder it was in, as people read it. */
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
