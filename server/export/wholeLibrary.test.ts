import { newId } from '@fendles/core/ids/recordId'
import {
  testAmount,
  testOccurrence,
  testStep,
  testVersion,
} from '@fendles/core/recipes/records/testRecords'
import type { Table } from '@fendles/core/schema/defineTable'
import { fendles, smart_fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { attachments, note_pairs, recordings } from '@fendles/core/schema/noteTables'
import {
  recipe_records,
  shopping_aisles,
  shopping_lines,
  shopping_recipes,
  shopping_sources,
} from '@fendles/core/schema/recipeTables'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import { isRecord, recordOf } from '@fendles/core/values/recordOf'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { unzip } from '../notes/actions/testUnzip'
import { openTestAccount, type TestAccount } from '../operations/testAccount'
import { accountTables } from '../storage/libraryTables'
import { chat_attachments, chat_threads, chat_turns, file_words } from '../storage/serverTables'
import { startTestServer, type TestServer } from '../testServer'

/** The tables and columns that an archive may leave out, and why. It must contain everything else. */
const LEFT_OUT: Record<string, string> = {
  'what other people wrote': `shared_note_access shared_note_copies shared_note_details share_people
    shared_fendle_access shared_fendle_copies note_people_actions ended_shares open_invitations`,
  'what was read from web pages, which still have it':
    'note_sources source_words keep_offers asked_recipes',
  'suggestions that nobody has accepted': `named_things note_related merge_suggestions
    delete_suggestions category_suggestions change_sets librarian_acts librarian_changes sorted_notes`,
  'earlier texts, stored for undo': 'note_text_changes accepted_merges share_captures',
  'the server’s records of its own work': `note_documents note_doc_downloads task_receipts
    restore_reviews last_readers asked_mentions asked_offers asked_things recipe_origins read_texts kept_pictures thing_pictures agent_runs
    older_notes_runs pairing_codes import_batches`,
  'imported notes that the person hasn’t accepted yet': 'import_notes',
  'copies of files attached to questions': 'chat_attachments.kind chat_attachment_contents',
  'the phone’s own calendar, which still has its events': 'connections synced_records',
  'the appearance of the app':
    'account_layouts.value categories.color categories.icon recordings.peaks',
  'the order of lists': 'entities.sort_key entities.list_sort_key',
  'texts that are also in the note or the recipe': `item_entities.anchor_hash
    item_entities.anchor_text item_entities.line_char shopping_sources.ingredient_key
    shopping_sources.to_line_unit shopping_lines.unit`,
  'where the facts of a thing come from': `items.source entities.attribute_meta entities.overridden
    entities.occurrence_start`,
  'ids, exported as the names of the notes': 'note_pairs',
  'what the file itself shows': 'attachments.kind attachments.mime',
  'how an answer ended': `chat_turns.status chat_turns.error_message chat_turns.error_code
    chat_turns.citations chat_turns.web_sources`,
  'how reading a file ended':
    'file_words.status file_words.description file_words.problem file_words.pages',
}

/** What the Markdown archive contains instead of some stored values. */
const IN_WORDS: Record<string, string> = {
  open: '- [ ]',
  'FREQ=DAILY;INTERVAL=3': 'every 3 days',
  'FREQ=YEARLY': 'every year',
  morning_of: 'remind in the morning',
}

let server: TestServer
let anna: TestAccount
beforeAll(async () => {
  server = await startTestServer()
  anna = await openTestAccount(server)
})
afterAll(() => server.stop())

test('both export formats contain everything that people wrote, said, corrected or set, and nothing they deleted', async () => {
  const rows = personsRows()
  for (const { table, row } of rows) {
    save(table, row)
    if (table.columns.deleted_at) save(table, deletedRow(row))
  }

  const leftOut = new Set(Object.values(LEFT_OUT).flatMap((names) => names.split(/\s+/)))
  const columns = accountTables.flatMap((table) =>
    leftOut.has(table.name) ? [] : wordColumns(table).map((column) => ({ table, column })),
  )
  for (const format of ['markdown', 'json']) {
    const archive = await exported(format)
    const missing = columns
      .filter(({ table, column }) => !leftOut.has(`${table.name}.${column}`))
      .filter(({ table, column }) => {
        const words = rows
          .filter((saved) => saved.table === table)
          .flatMap(({ row }) => wordsIn(row[column]))
          .map((text) => (format === 'markdown' && IN_WORDS[text]) || text)
        return words.length === 0 || words.some((text) => !archive.includes(text))
      })
    expect(missing.map(({ table, column }) => `${table.name}.${column}`)).toEqual([])
    expect(archive).toContain('Ida Berg: We went up that old hill very early')
    expect(archive).toContain('Via Appia')
    expect(archive).not.toContain('Gone')
  }

  const allNames = accountTables.flatMap(({ name, columns }) => [
    name,
    ...Object.keys(columns).map((column) => `${name}.${column}`),
  ])
  expect([...leftOut].filter((name) => !allNames.includes(name))).toEqual([])
})

const NOW = '2026-03-02T09:12:00.000000Z'

/** A row for everything that a person can create. All texts written by the person contain a space. */
function personsRows(): { table: Table; row: AnyRow }[] {
  const [rome, oslo, sign, sound, church, soup] = [
    newId(),
    newId(),
    newId(),
    newId(),
    newId(),
    newId(),
  ]
  const [thread, turn, line, aisle, listed] = [newId(), newId(), newId(), newId(), newId()]
  server.context.files.announce(anna.userId, {
    id: sign,
    noteId: rome,
    belongsTo: 'attachment',
    announced: {
      id: sign,
      kind: 'image',
      mime: 'image/png',
      inline: false,
      byteSize: 3,
      addedAt: NOW,
      filename: 'Sign in Rome.png',
    },
    mime: 'image/png',
    createdAt: NOW,
  })
  const wordsBy = (speaker: string, text: string) =>
    text.split(/(?= )/).map((word) => ({ text: word, start: 0, end: 1, speaker }))
  const rows: [Table, AnyRow][] = [
    [fendles, { name: 'Far travels', description: 'Where we went by train' }],
    [smart_fendles, { name: 'Old trips', filters: { text: 'night train' } }],
    [notes, { id: rome, title: 'Day in Rome', content: 'Walked a lot', place_label: 'Via Appia' }],
    [notes, { id: oslo, title: 'Day in Oslo', content: 'Skied a lot' }],
    [note_pairs, { item_a: rome, item_b: oslo, kind: 'linked' }],
    [attachments, { id: sign, item_id: rome, filename: 'Sign in Rome.png' }],
    [file_words, { id: sign, item_id: rome, status: 'ready', words: 'Open until nine' }],
    [
      recordings,
      {
        id: sound,
        item_id: rome,
        recorded_at: NOW,
        transcript_words: [
          ...wordsBy('a', 'We went up that old hill very early'),
          ...wordsBy('b', 'And we came down again much too late'),
        ],
        speaker_names: { a: 'Ida Berg', b: 'Per Lund' },
      },
    ],
    [
      things,
      {
        kind: 'task',
        name: 'Book the hall',
        state: 'open',
        remind: 'morning_of',
        due_on: '2026-05-07',
        due_time: '17:45',
        due_zone: 'Asia/Tokyo',
        recurrence: 'FREQ=DAILY;INTERVAL=3',
      },
    ],
    [things, { id: church, kind: 'place', name: 'Haga kyrka', formatted_address: 'Haga 30' }],
    [
      things,
      {
        kind: 'event',
        name: 'Big concert',
        state: 'attended',
        venue_entity_id: church,
        starts_at: NOW,
        timezone: 'Europe/Oslo',
        repeat_rule: 'FREQ=YEARLY',
        attributes: { kind: 'event', ticketRef: 'Row 7' },
      },
    ],
    [things, { id: soup, kind: 'recipe', name: 'Onion soup', attributes: { kind: 'recipe' } }],
    [
      recipe_records,
      {
        id: 'version',
        recipe_id: soup,
        content: testVersion({
          title: 'Onion soup',
          equipment: [{ id: 'pot', text: 'Large pot', origin: 'personal', size: null }],
          steps: [testStep('cut', 'Cut the onions')],
          notes: ['Better with wine'],
        }),
      },
    ],
    [
      recipe_records,
      { recipe_id: soup, content: testOccurrence({ note: 'Too salty, less next time' }) },
    ],
    [shopping_recipes, { id: listed, recipe_id: soup, title: 'Onion soup' }],
    [shopping_aisles, { id: aisle, name: 'By the door', position: 1 }],
    [
      shopping_lines,
      {
        id: line,
        aisle_id: aisle,
        name: 'Red onions',
        amount_by_person: testAmount('3 big nets', 3),
      },
    ],
    [
      shopping_sources,
      {
        line_id: line,
        shopping_recipe_id: listed,
        original_text: 'onions, thinly cut',
        amount: testAmount('2 kg', 2, 'kg'),
      },
    ],
    [chat_threads, { id: thread, title: 'About my trips' }],
    [chat_attachments, { id: turn, thread_id: thread, kind: 'pdf', name: 'All tickets.pdf' }],
    [
      chat_turns,
      {
        id: turn,
        thread_id: thread,
        position: 0,
        question_id: newId(),
        asked_at: NOW,
        status: 'done',
        question: 'Where was I?',
        answer: 'You were in Rome.',
      },
    ],
  ]
  return rows.map(([table, row]) => ({ table, row }))
}

function deletedRow(row: AnyRow): AnyRow {
  const gone = (value: unknown): unknown => {
    if (typeof value === 'string') return value.includes(' ') ? 'Gone words' : value
    if (Array.isArray(value)) return value.map(gone)
    if (!isRecord(value)) return value
    return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, gone(inner)]))
  }
  return { ...recordOf(gone(row)), id: newId(), deleted_at: NOW }
}

async function exported(format: string): Promise<string> {
  const answer = await anna.ask(`${paths.me.export}?format=${format}`)
  const files = unzip(Buffer.from(await answer.arrayBuffer()))
  return Object.entries(files).flat().join('\n')
}

type AnyRow = Record<string, unknown>

function save(table: Table, row: AnyRow): void {
  const usual = {
    id: newId(),
    user_id: anna.userId,
    created_at: NOW,
    updated_at: NOW,
    client_updated_at: NOW,
    normalized_name: '',
    source: 'text',
    origin: 'person',
    created_by: 'user',
  }
  const given = Object.entries({ ...usual, ...row }).filter(([name]) => table.columns[name])
  anna.rows.save(table, Object.fromEntries(given) as NewRow<Table>)
}

/**
 * The columns that can contain texts written by people. Leaves out columns that only accept certain
 * values. If devices can write to a table, also leaves out the columns that only the server writes.
 */
function wordColumns({ columns }: Table): string[] {
  const texts = Object.entries(columns).filter(
    ([name, { spec }]) => ['text', 'json'].includes(spec.kind) && !/(^|_)ids?$/.test(name),
  )
  return texts
    .filter(([, { spec }]) => {
      const { writable } = spec
      if (!writable) return texts.every(([, other]) => !other.spec.writable)
      const check = writable === true ? null : (writable as { safeParse(text: string): AnyRow })
      return spec.kind === 'json' || !check || check.safeParse('Any words').success === true
    })
    .map(([name]) => name)
}

/** In JSON, only texts with a space count. The others are ids, kinds and the like. */
function wordsIn(value: unknown): string[] {
  if (typeof value === 'string') return [value]
  const inner = isRecord(value) ? Object.values(value) : Array.isArray(value) ? value : []
  return inner.flatMap(wordsIn).filter((text) => text.includes(' '))
}
