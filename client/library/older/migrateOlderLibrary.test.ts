import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileLink } from '@fendles/core/files/fileLinks'
import { attachmentPath, soundPath } from '@fendles/core/files/filePaths'
import { newId } from '@fendles/core/ids/recordId'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { pairId } from '@fendles/core/schema/pairId'
import { quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import { base64OfBytes } from '@fendles/core/values/base64'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { readLibraryFact, writeLibraryFact } from '../../database/libraryFactTable'
import type { SqlRow } from '../../database/port'
import { TEST_USER } from '../../database/testLibrary'
import { MAIN_OPS_SQL, MAIN_QUEUE } from '../../schema/uploadQueue'
import { REFUSED_NOTES_SQL } from '../../upload/refusedNotes'
import { documentOf } from '../../writes/note-document/storedDocument'
import type { LibraryClient } from '../libraryClient'
import { DAMAGED_FACT } from '../stored/migrateStoredFiles'
import { openTestClient } from '../testClient'
import {
  countLeftInOlderLibrary,
  migrateOlderLibrary,
  removeOlderLibrary,
  reportUnreadable,
  setOlderLibraryAside,
} from './migrateOlderLibrary'
import { readMigrationReport } from './migrationReport'
import type { OlderLibrary } from './olderLibrary'
import { testOlderLibrary, writeOlderLibrary } from './testOlderLibrary'

const PERSON = 'person_anna'
const people = { own: [PERSON, TEST_USER], others: [] }
const TIME = '2026-01-01T10:00:00Z'
const times = { created_at: TIME, updated_at: TIME }

let folder: string
let client: LibraryClient
let older: OlderLibrary

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'fendles-older-'))
  client = await openTestClient({ folder })
  older = testOlderLibrary(folder)
})
afterEach(async () => {
  await client.close()
  await rm(folder, { recursive: true })
})

const migrate = () => migrateOlderLibrary(client, older, people)
const all = (sql: Sql) => client.db.getAll(sql)
const queued = async () => {
  const ops = await client.db.getAll<{ payload: string }>(
    Sql`SELECT op_id AS id, entity, client_updated_at AS time, payload FROM ${MAIN_OPS_SQL} ORDER BY entry`,
  )
  return ops.map((op) => ({ ...op, payload: JSON.parse(op.payload) }))
}

const noteOf = (id: string, row: SqlRow = {}): SqlRow => ({
  id,
  user_id: PERSON,
  title: null,
  content: id,
  source: 'text',
  source_url: null,
  client_updated_at: TIME,
  deleted_at: null,
  ...times,
  ...row,
})

const opOf = (row: SqlRow): SqlRow => ({
  op_id: newId(),
  user_id: PERSON,
  entity: 'item',
  entity_id: newId(),
  op: 'upsert',
  payload: '{}',
  client_updated_at: TIME,
  created_at: TIME,
  status: 'pending',
  last_error: null,
  lane: null,
  ...row,
})

test('migrates the person’s rows and unsent changes, and only once', async () => {
  const [kept, refused, stranger, fendle, other] = [newId(), newId(), newId(), newId(), newId()]
  const content = '{"content":"Soup"}'
  writeOlderLibrary(folder, {
    items: [
      noteOf(kept, { content: 'Soup', user_id: 'local-pending-sync' }),
      noteOf(refused),
      noteOf(stranger, { user_id: 'person_ben' }),
      noteOf(newId(), { deleted_at: TIME }),
    ],
    categories: [
      { id: fendle, user_id: TEST_USER, name: 'Food', sort_order: null, ...times },
      { id: other, user_id: TEST_USER, name: 'Later', sort_order: 2, ...times },
    ],
    item_categories: [
      { item_id: kept, category_id: fendle, ...times },
      { item_id: kept, category_id: other, ...times },
      { item_id: kept, category_id: '', ...times },
    ],
    outbox: [
      opOf({ op_id: 'first', entity_id: kept, payload: content }),
      opOf({ op_id: 'sent', status: 'sent' }),
      opOf({
        op_id: 'move',
        entity: 'correction',
        status: 'inflight',
        payload: JSON.stringify({
          itemId: kept,
          itemContent: 'Soup',
          field: 'categories',
          newValue: { categoryId: other, attached: false },
        }),
      }),
      opOf({
        op_id: 'no',
        entity_id: refused,
        status: 'refused',
        payload: content,
        last_error: 'Too long.',
      }),
      opOf({ op_id: 'of a stranger', user_id: 'person_ben' }),
      opOf({ op_id: 'gone', op: 'delete', payload: null, client_updated_at: null }),
      opOf({ op_id: 'broken', payload: '{"cont', status: 'blocked', lane: 'calendar_read' }),
    ],
    recipe_conflicts: [
      {
        op_id: 'recipe',
        user_id: TEST_USER,
        record_id: 'r',
        op: 'upsert',
        payload: '{}',
        message: 'No.',
        created_at: TIME,
      },
    ],
    note_fendle_moves: [
      {
        op_id: 'move',
        item_id: kept,
        before_category_ids: JSON.stringify([fendle, other]),
        after_category_ids: JSON.stringify([fendle]),
        state: 'pending',
        created_at: TIME,
      },
      {
        op_id: 'over',
        item_id: kept,
        before_category_ids: '[]',
        after_category_ids: '[]',
        state: 'undone',
        created_at: TIME,
      },
    ],
    fendle_delete_receipts: [
      {
        op_id: 'delete',
        category_id: other,
        state: 'open',
        reparented_child_ids: '"damaged',
        removed_memberships: JSON.stringify([{ itemId: kept, assignedBy: 'user' }]),
        created_at: TIME,
      },
    ],
    sync_state: [
      { key: 'owner_user_id', value: PERSON },
      { key: 'pull_items', value: '7' },
      { key: 'pref_sort', value: 'name' },
      {
        key: `task-action-snapshot:${JSON.stringify([PERSON, 'op'])}`,
        value: '{"tasks":[]}',
      },
      { key: `task-action-snapshot:${JSON.stringify(['person_ben', 'x'])}`, value: '{}' },
      { key: `task-action-order:"${PERSON}"`, value: '4' },
    ],
  })
  expect(await countLeftInOlderLibrary(client, older, people)).toBe(5)
  expect(await migrate()).toBe(0)

  expect(await all(Sql`SELECT id, user_id, content FROM items ORDER BY id`)).toEqual([
    { id: kept, user_id: TEST_USER, content: 'Soup' },
    { id: refused, user_id: TEST_USER, content: refused },
  ])
  expect(await all(Sql`SELECT id FROM item_categories ORDER BY id`)).toEqual([
    { id: pairId(kept, fendle) },
    { id: pairId(kept, other) },
  ])
  expect(await all(Sql`SELECT name, sort_order, created_at FROM categories ORDER BY id`)).toEqual([
    { name: 'Food', sort_order: 0, created_at: '2026-01-01T10:00:00.000000Z' },
    { name: 'Later', sort_order: 2, created_at: '2026-01-01T10:00:00.000000Z' },
  ])
  expect(await queued()).toMatchObject([
    { id: 'first', payload: { content: 'Soup' } },
    { id: 'move', payload: { oldValue: [fendle, other], newValue: [fendle] } },
    { id: 'gone', payload: {}, time: '2026-01-01T10:00:00.000000Z' },
    { id: 'broken', payload: '{"cont' },
  ])
  expect(await all(REFUSED_NOTES_SQL)).toMatchObject([{ id: refused }])
  const refused_at = '2026-01-01T10:00:00.000000Z'
  expect(
    await all(Sql`SELECT op_id, entity, message, refused_at FROM refused_writes ORDER BY op_id`),
  ).toEqual([
    { op_id: 'no', entity: 'item', message: 'Too long.', refused_at },
    { op_id: 'recipe', entity: 'recipe_record', message: 'No.', refused_at },
  ])
  expect(await all(Sql`SELECT op_id, state FROM note_fendle_moves`)).toEqual([
    { op_id: 'move', state: 'pending' },
  ])
  expect(await all(Sql`SELECT restore FROM fendle_delete_receipts`)).toEqual([
    { restore: expect.stringContaining(`"memberships":[{"itemId":"${kept}"`) },
  ])
  const facts = Sql`SELECT name, value FROM client_state WHERE name GLOB 'task-*' OR name GLOB 'p*'`
  expect(await all(Sql`${facts} ORDER BY name`)).toEqual([
    { name: 'pref_sort', value: 'name' },
    { name: 'task-action-snapshot:op', value: '{"tasks":[]}' },
  ])
  expect(await countLeftInOlderLibrary(client, older, people)).toBe(1)

  // Rows deleted after the migration aren't migrated again.
  for (const table of [MAIN_QUEUE, 'refused_writes', 'items'])
    await client.db.execute(Sql`DELETE FROM ${quoteIdent(table)}`)
  await migrate()
  expect([await queued(), await all(Sql`SELECT id FROM items`)]).toEqual([[], []])
})

test('migrates unsent files, and a missing one as soon as it is found', async () => {
  const [note, photo, missing, sound, unsaved, deleted, pictureInText] = [
    newId(),
    newId(),
    newId(),
    newId(),
    newId(),
    newId(),
    newId(),
  ]
  const bytes = new Uint8Array(1_000_000).map((_, index) => index % 251)
  const base64 = base64OfBytes(bytes)
  const upload = { item_id: note, kind: 'image', mime: 'image/png', filename: 'a.png' }
  const sent = { upload_status: 'linked', file_path: null, base64 }
  await mkdir(join(folder, 'recordings'))
  await writeFile(join(folder, 'recordings', `${sound}.wav`), 'Sound')
  await writeFile(join(folder, 'recordings/sent.wav'), 'Sound')
  writeOlderLibrary(folder, {
    items: [noteOf(note, { content: `![a](${fileLink(pictureInText)})` })],
    recordings: [
      { id: sound, item_id: note, recorded_at: TIME, deleted_at: null, ...times },
      { id: deleted, item_id: note, recorded_at: TIME, deleted_at: TIME, ...times },
    ],
    pending_attachments: [
      {
        id: photo,
        ...upload,
        upload_status: 'pending',
        file_path: null,
        base64,
        created_at: TIME,
      },
      {
        id: missing,
        ...upload,
        upload_status: 'failed',
        file_path: `attachments/${missing}.png`,
        base64: null,
      },
      {
        id: newId(),
        ...upload,
        upload_status: 'pending',
        file_path: 'attachments/../fendles.db',
        base64: null,
      },
      { id: '../../x', ...upload, upload_status: 'pending', file_path: null, base64 },
      { id: newId(), ...upload, ...sent },
    ],
    recording_files: [
      { id: sound, state: 'local', path: `recordings/${sound}.wav` },
      { id: unsaved, state: 'local', path: `recordings/${sound}.wav` },
      { id: deleted, state: 'local', path: `recordings/${sound}.wav` },
      { id: newId(), state: 'uploaded', path: 'recordings/sent.wav' },
    ],
    sync_state: [
      {
        key: 'pending-upload:1',
        value: JSON.stringify({
          id: pictureInText,
          noteId: note,
          mime: 'image/png',
          bytes: base64,
        }),
      },
      { key: 'pending-upload:2', value: '{"id": 7' },
    ],
  })
  await migrate()
  const waiting = () =>
    all(Sql`SELECT id, item_id, byte_size, display_inline FROM files_to_send ORDER BY id`)
  const photos = [photo, pictureInText].map((id) => attachmentPath({ id, mime: 'image/png' }))
  expect(await waiting()).toEqual([
    { id: photo, item_id: note, byte_size: bytes.length, display_inline: 0 },
    { id: sound, item_id: note, byte_size: 5, display_inline: 0 },
    { id: pictureInText, item_id: note, byte_size: bytes.length, display_inline: 1 },
  ])
  for (const path of photos) {
    expect((await readFile(join(folder, 'files', path))).equals(bytes)).toBe(true)
  }
  // The photo keeps its original time. A file newer than a note's deletion would restore the note.
  expect(
    await all(Sql`SELECT created_at FROM files_to_send WHERE id = ${quoteText(photo)}`),
  ).toEqual([{ created_at: '2026-01-01T10:00:00.000000Z' }])
  // An unsaved recording is saved later, like any recording that a crash interrupted.
  expect(await client.files.size(soundPath(unsaved))).toBe(5)
  expect(await all(Sql`SELECT name FROM client_state WHERE name GLOB 'recording-draft:*'`)).toEqual(
    [{ name: `recording-draft:${unsaved}` }],
  )
  expect((await readMigrationReport(client.db)).filesLeftBehind).toHaveLength(3)
  expect(await countLeftInOlderLibrary(client, older, people)).toBe(3)

  await client.db.execute(Sql`DELETE FROM files_to_send`) // As if all files had been sent.
  await mkdir(join(folder, 'attachments'))
  await writeFile(join(folder, `attachments/${missing}.png`), 'Photo')
  await migrate()
  expect(await waiting()).toMatchObject([{ id: missing, byte_size: 5 }])

  await removeOlderLibrary(older, people)
  expect(await readdir(folder, { recursive: true })).not.toContain('fendles.db')
  expect([
    await readdir(join(folder, 'attachments')),
    await readdir(join(folder, 'recordings')),
  ]).toEqual([[], []])
})

/** The records of typing in a note: the text it began with, and each change. */
function typingIn(
  note: string,
  before: string,
  changes: [at: number, remove: number, add: string][],
) {
  const start = initialNoteState({ title: '', body: before })
  const document = documentOf([start])
  const updates: string[] = []
  document.on('update', (update: Uint8Array) => updates.push(base64OfBytes(update)))
  for (const [at, remove, add] of changes) {
    document.transact(() => {
      document.getText('body').delete(at, remove)
      document.getText('body').insert(at, add)
    })
  }
  const prefix = `phone-editor:${note}:`
  const records = updates.map((value, index) => ({ key: `${prefix}update:${index}`, value }))
  const base = JSON.stringify({ base: before, state: base64OfBytes(start) })
  // In the wrong order, because the migration has to sort the records by their names.
  return [...records.reverse(), { key: `${prefix}base`, value: base }]
}

const LINK = 'https://example.org/soup'

test.each<[string, string, (note: string) => SqlRow[], string, object[], number?]>([
  [
    'new text is added',
    'Hot soup',
    (note) =>
      typingIn(note, 'soup', [
        [4, 0, ' with'],
        [9, 0, ' leeks'],
      ]),
    'Hot soup with leeks',
    [{ content: 'soup with leeks', contentBase: 'soup' }],
  ],
  [
    'deletions are ignored',
    'Hot soup',
    (note) => typingIn(note, 'Hot soup', [[0, 4, '']]),
    'Hot soup',
    [],
  ],
  [
    'a new title is sent',
    'Hot soup',
    (note) => {
      const state = base64OfBytes(initialNoteState({ title: 'Dinner', body: 'Hot soup' }))
      const value = JSON.stringify({ base: 'Hot soup', state })
      return [{ key: `phone-editor:${note}:base`, value }]
    },
    'Hot soup',
    [{ title: 'Dinner', titleBase: '' }],
  ],
  [
    'text is added to a note that was only a link',
    LINK,
    (note) => typingIn(note, '', [[0, 0, `${LINK} Try it`]]),
    `${LINK} Try it`,
    [{ content: `${LINK} Try it`, contentBase: LINK }],
  ],
  [
    'text that the older app had already added to the note is skipped',
    'Hot soup',
    (note) => [
      ...typingIn(note, 'soup', [
        [0, 0, 'ot '],
        [0, 0, 'H'],
      ]),
      {
        key: `phone-editor:${note}:carried`,
        value: `phone-editor:${note}:update:0\nphone-editor:${note}:update:1`,
      },
    ],
    'Hot soup',
    [],
  ],
  [
    'text in a missing note is reported as lost',
    'Hot soup',
    () => typingIn(newId(), '', [[0, 0, 'Tea']]),
    'Hot soup',
    [],
    1,
  ],
  [
    'damaged text is reported as lost',
    'Hot soup',
    (note) => [{ key: `phone-editor:${note}:update:0`, value: '?' }],
    'Hot soup',
    [],
    1,
  ],
])('migrating unsent typing: %s', async (_what, before, typing, after, sent, lost = 0) => {
  const note = newId()
  const items = [noteOf(note, { content: before, source_url: before === LINK ? LINK : null })]
  writeOlderLibrary(folder, { items, sync_state: typing(note) })
  await migrate()
  expect(await all(Sql`SELECT content FROM items`)).toEqual([{ content: after }])
  expect((await queued()).map(({ payload }) => payload)).toEqual(sent)
  const { rowsRefused } = await readMigrationReport(client.db)
  expect(rowsRefused).toEqual(lost > 0 ? { items: lost } : {})
})

test('saves unsaved notes with everything in them', async () => {
  const [draft, typed, empty, take] = [newId(), newId(), newId(), newId()]
  const draftOf = (noteId: string, fields: object = {}) => ({
    key: `phone-new-note:ordinary:${noteId}`,
    value: JSON.stringify({ version: 1, noteId, title: '', body: '', ...fields }),
  })
  await mkdir(join(folder, 'recordings'))
  await writeFile(join(folder, `recordings/${take}.wav`), 'Sound')
  await mkdir(join(folder, 'attachments'))
  await writeFile(join(folder, 'attachments/a.mp4'), 'Video')
  const data = base64OfBytes(new Uint8Array(7))
  writeOlderLibrary(folder, {
    sync_state: [
      draftOf(draft, {
        title: 'Dinner',
        attachments: [
          { pickId: 'a', attachment: { data, mediaType: 'image/png' } },
          { pickId: 'b', video: { filePath: 'attachments/a.mp4' } },
        ],
        takes: [{ recordingId: take, path: `recordings/${take}.wav` }],
      }),
      draftOf(typed),
      ...typingIn(typed, '', [[0, 0, 'Tea']]),
      ...typingIn(draft, '', [[0, 0, 'Soup']]),
      draftOf(empty),
      { key: `phone-new-note:waiting:${draft}`, value: '{"version":1}' },
      { key: 'pref_capture_draft_unsent', value: 'Older still' },
    ],
  })
  // Three files, a title, and two texts.
  expect(await countLeftInOlderLibrary(client, older, people)).toBe(6)
  await migrate()
  expect(await all(Sql`SELECT title, content FROM items ORDER BY content`)).toEqual([
    { title: null, content: 'Older still' },
    { title: 'Dinner', content: 'Soup' },
    { title: null, content: 'Tea' },
  ])
  expect(await queued()).toHaveLength(3)
  expect(await all(Sql`SELECT item_id, kind, byte_size FROM files_to_send ORDER BY kind`)).toEqual([
    { item_id: draft, kind: 'image', byte_size: 7 },
    { item_id: draft, kind: 'video', byte_size: 5 },
  ])
  expect(
    await all(
      Sql`SELECT value ->> '$.noteId' AS note FROM client_state WHERE name GLOB 'recording-draft:*'`,
    ),
  ).toEqual([{ note: draft }])
  expect(await readMigrationReport(client.db)).toMatchObject({
    filesLeftBehind: [],
    rowsRefused: {},
  })
})

test('tells the person only once that the older library is unreadable, and still migrates it once it can be read', async () => {
  await writeFile(join(folder, 'fendles.db'), 'This is no database, and was never one.'.repeat(200))
  await expect(migrate()).rejects.toThrow('database')
  await client.write(reportUnreadable)
  expect(await readMigrationReport(client.db)).toMatchObject({ isUnreadable: true })
  expect(await readLibraryFact(client.db, DAMAGED_FACT)).not.toBeNull()
  await client.write(({ tx }) => writeLibraryFact(tx, DAMAGED_FACT, null))
  await client.write(reportUnreadable)
  expect(await readLibraryFact(client.db, DAMAGED_FACT)).toBeNull()

  await older.remove([])
  writeOlderLibrary(folder, { items: [noteOf(newId())] })
  await migrate()
  expect(await readMigrationReport(client.db)).toMatchObject({ isUnreadable: false })
})

test('migrates a library that lacks newer columns', async () => {
  const { user_id: _, lane: __, ...op } = opOf({ op_id: 'first' })
  writeOlderLibrary(folder, {
    outbox: [op],
    items: [{ id: newId(), content: 'Soup' }],
    sync_state: [{ key: 'owner_user_id', value: 'local-pending-sync' }],
  })
  await migrate()
  expect(await queued()).toMatchObject([{ id: 'first' }])
  expect(await all(Sql`SELECT content, user_id, status FROM items`)).toEqual([
    { content: 'Soup', user_id: TEST_USER, status: 'open' },
  ])
})

test.each([
  ['a library whose owner hasn’t signed in yet', 'person_ben', [], 1],
  ['a library that was migrated for someone else', 'person_ben', ['person_ben'], 0],
  ['a library without an owner, if someone else uses this phone', null, ['person_ben'], 0],
])('doesn’t migrate or remove %s', async (_whose, owner, others, unsent) => {
  writeOlderLibrary(folder, {
    items: [noteOf(newId(), { user_id: owner })],
    outbox: [opOf({ user_id: owner }), opOf({ user_id: owner, lane: 'calendar_read' })],
    sync_state: [{ key: 'owner_user_id', value: owner }],
  })
  const phoneUsers = { ...people, others }
  expect(await migrateOlderLibrary(client, older, phoneUsers)).toBe(unsent)
  expect(await countLeftInOlderLibrary(client, older, phoneUsers)).toBe(0)
  await removeOlderLibrary(older, phoneUsers)
  expect(await readdir(folder)).toContain('fendles.db')
  expect([await queued(), await all(Sql`SELECT id FROM items`)]).toEqual([[], []])

  await client.write(setOlderLibraryAside)
  expect(await migrateOlderLibrary(client, older, phoneUsers)).toBe(0)
})
