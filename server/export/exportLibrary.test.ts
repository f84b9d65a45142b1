import { rmSync } from 'node:fs'
import { ARCHIVE_END_BYTES, MISSING_FILES, readArchiveEnd } from '@fendles/core/export/archiveEnd'
import { readNoteHeader } from '@fendles/core/export/noteHeader'
import { fileLink } from '@fendles/core/files/fileLinks'
import { type FendleId, type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { noteAddress } from '@fendles/core/links/noteLinks'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { paths } from '@fendles/core/wire/paths'
import { createAttachmentUploadResponseSchema } from '@fendles/core/wire/uploads'
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { Doc } from 'yjs'
import { filePath } from '../files/filePaths'
import { unzip } from '../notes/actions/testUnzip'
import { changeNoteText } from '../notes/changeNoteText'
import { noteOp, openTestAccount, type TestAccount, thingOp } from '../operations/testAccount'
import { chat_threads, chat_turns } from '../storage/serverTables'
import { startTestServer, type TestServer } from '../testServer'

let server: TestServer
let anna: TestAccount

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())
beforeEach(async () => {
  anna = await openTestAccount(server)
})

test('exports fendles as folders, files next to their notes, and links between notes', async () => {
  const travel = await anna.fendle('Travel')
  const rome = await anna.fendle('Rome', travel)
  await anna.fendle('Empty')
  const [soup, gone] = [await anna.note('Boil *water*'), await anna.note('Away')]
  const trip = newId()
  const content = `Like [soup](${noteAddress(soup)}), not [this](${noteAddress(gone)})\n\n- [x] Pack`
  await anna.push(
    noteOp(gone, {}, { op: 'delete' }),
    noteOp(trip, { title: 'Day 1: Rome', content, source: 'text', status: 'archived' }),
    filingOp(trip, rome),
  )
  await anna.push(filingOp(trip, travel))
  // The note was first filed on a fendle that is no longer shared with Anna.
  const lost: FendleId = newId()
  anna.rows.insert(noteFilings, {
    id: `${trip}/${lost}`,
    item_id: trip,
    category_id: lost,
    created_at: '2020',
    updated_at: '2020',
  })
  await attach(trip, 'sun.png', 'the bytes')

  const files = await exported()
  expect(Object.keys(files).sort()).toEqual([
    'Notes/',
    'Notes/Boil water.md',
    'Notes/Empty/',
    'Notes/Inbox/',
    'Notes/Travel/',
    'Notes/Travel/Rome/',
    'Notes/Travel/Rome/Day 1 Rome.md',
    'Notes/Travel/Rome/sun.png',
  ])
  expect(files['Notes/Travel/Rome/sun.png']).toBe('the bytes')
  const note = readNoteHeader(files['Notes/Travel/Rome/Day 1 Rome.md'] ?? '')
  expect(note).toEqual({
    header: expect.objectContaining({
      createdAt: anna.rows.find(notes, trip)?.created_at,
      fendles: [['Travel', 'Rome'], ['Travel']],
      isArchived: true,
      isTitled: true,
    }),
    text: '# Day 1: Rome\n\nLike [soup](../../Boil%20water.md), not this\n\n- [x] Pack\n\n![sun.png](sun.png)\n',
  })
})

test('writes one file for each kind of thing, and one for each recipe', async () => {
  const note = await anna.note('Read *Dune*')
  const [task, second, first, dune, recipe] = [newId(), newId(), newId(), newId(), newId()]
  const step = { kind: 'task', parentEntityId: task }
  await anna.push(
    thingOp(task, {
      name: 'Book [the] hall',
      kind: 'task',
      state: 'open',
      dueOn: '2026-03-02',
      recurrence: 'FREQ=DAILY;INTERVAL=1',
    }),
    thingOp(second, { ...step, name: 'Pay', state: 'open', sortKey: 'b' }),
    thingOp(first, { ...step, name: 'Call', state: 'done', sortKey: 'a' }),
    thingOp(dune, {
      name: 'Dune <i>',
      kind: 'book',
      state: 'read',
      attributes: { kind: 'book', authors: ['F. Herbert'], pageCount: 412 },
    }),
    { entity: 'item_entity', entityId: note, payload: { entityId: dune } },
    thingOp(newId(), { name: 'Pie', kind: 'recipe' }),
    thingOp(recipe, {
      name: 'Soup',
      kind: 'recipe',
      attributes: { kind: 'recipe', ingredients: [{ text: '2 onions' }], steps: ['Chop.'] },
    }),
  )
  const files = await exported()
  expect(files['Tasks.md']).toBe(
    '# Tasks\n\n## Open\n\n- [ ] Book [the] hall · due 2026-03-02 · every day\n  - [x] Call\n  - [ ] Pay\n',
  )
  expect(files['Books.md']).toMatch(
    /^# Books\n\n## Dune \\<i>\n\n- Authors: F\. Herbert\n- Page count: 412\n- State: read\n/,
  )
  expect(files['Books.md']).toContain('- Notes: [Read Dune](Notes/Read%20Dune.md)')
  expect(files['Recipes/Pie.md']).toBe('# Pie\n')
  expect(files['Recipes/Soup.md']).toBe(
    '# Soup\n\n## Ingredients\n\n- 2 onions\n\n## Steps\n\n1. Chop.\n',
  )
})

test('exports single events in the person’s time zone, and lists the removed occurrences of repeating events', async () => {
  await anna.ask(paths.me.person, { method: 'PATCH', body: { timezone: 'Europe/Berlin' } })
  const event = { kind: 'event', allDay: false, timezone: null, origin: 'person' }
  const [concert, choir, removed] = [newId(), newId(), newId()]
  const startsAt = '2026-03-02T18:00:00.000Z'
  await anna.push(
    thingOp(concert, { ...event, name: 'Concert', startsAt, endsAt: '2026-03-02T19:00:00.000Z' }),
    thingOp(choir, { ...event, name: 'Choir', startsAt, repeatRule: 'FREQ=WEEKLY' }),
    thingOp(removed, {
      ...event,
      name: 'Choir',
      startsAt: '2026-03-09T18:00:00.000Z',
      occurrenceOf: choir,
      occurrenceStart: '2026-03-09T18:00',
      hiddenInFendles: true,
    }),
  )
  const { 'Events.md': events = '' } = await exported()
  expect(events).toContain('- When: 2026-03-02 19:00 – 2026-03-02 20:00 (Europe/Berlin)\n')
  expect(events).toContain(
    '- When: 2026-03-02 18:00\n- Repeats: every week\n- Except on: 2026-03-09\n',
  )
  expect(events.match(/## Choir/g)).toHaveLength(1)
})

test('exports tasks that are nested very deeply or contain each other', async () => {
  const now = new Date().toISOString()
  const ids = Array.from({ length: 3000 }, () => newId())
  const [first, second] = [newId(), newId()]
  const task = (id: ThingId, parent: ThingId | null = null) => ({
    id,
    kind: 'task',
    name: id,
    normalized_name: id,
    state: 'open',
    parent_entity_id: parent,
    created_at: now,
    updated_at: now,
  })
  anna.rows.saveAll(things, [
    ...ids.map((id, level) => task(id, ids[level - 1])),
    task(first, second),
    task(second, first),
  ])
  const { 'Tasks.md': text = '' } = await exported()
  expect([...ids, first, second].filter((id) => !text.includes(`- [ ] ${id}`))).toEqual([])
})

test('exports the library as one JSON file next to the files of its notes', async () => {
  const travel = await anna.fendle('Travel')
  const trip = await anna.note('Pack ==soon==', travel)
  const picture = await attach(trip, 'sun.png', 'the bytes')
  const { 'library.json': library = '', ...files } = await exported('json')
  expect(files).toEqual({ 'files/sun.png': 'the bytes' })
  expect(JSON.parse(library)).toMatchObject({
    version: 1,
    fendles: [{ name: 'Inbox' }, { id: travel, name: 'Travel', inside: null }],
    notes: [
      {
        id: trip,
        title: null,
        text: 'Pack ==soon==',
        fendles: [travel],
        files: [{ id: picture, path: 'files/sun.png', isMissing: false }],
      },
    ],
    things: [],
    recipes: [],
    conversations: [],
    shoppingList: [],
  })
})

test('leaves the citations of deleted notes out of conversations', async () => {
  const [soup, gone] = [await anna.note('Leek soup'), await anna.note('Away')]
  await anna.push(noteOp(gone, {}, { op: 'delete' }))
  const [thread, turn, now] = [newId(), newId(), new Date().toISOString()]
  anna.rows.insert(chat_threads, { id: thread, title: 'Soup', created_at: now, updated_at: now })
  anna.rows.insert(chat_turns, {
    id: turn,
    thread_id: thread,
    position: 0,
    question_id: newId(),
    asked_at: now,
    status: 'complete',
    question: 'What was it?',
    answer: `Nothing [item:${gone}] but leek [item:${soup}]`,
  })
  const { 'Conversations/Soup.md': text = '' } = await exported()
  expect(text).toContain('Nothing but leek [1](../Notes/Leek%20soup.md)')
})

test('prevents paths that leave the archive or that some systems refuse', async () => {
  const names = [
    '../../x',
    'con',
    '..',
    '<script>alert(1)</script>',
    'a'.repeat(300),
    '山'.repeat(300),
  ]
  let inside: FendleId | null = null
  const deep: FendleId[] = []
  for (const name of [...names, 'Rome', 'rome', 'ROME ']) {
    inside = await anna.fendle(name, inside)
    deep.push(inside)
  }
  const twins = [await anna.fendle('Oslo'), await anna.fendle('oslo')]
  const titled = [...names, 'Untitled', 'untitled', 'Untitled'].flatMap((title) =>
    [...deep, ...twins].map((fendleId) => ({ title, fendleId, id: newId() })),
  )
  for (const { title, fendleId, id } of titled) {
    await anna.push(noteOp(id, { title, content: 'x', source: 'text' }), filingOp(id, fendleId))
  }
  const exportedPaths = Object.keys(await exported())
  expect(exportedPaths.filter((name) => name.endsWith('.md'))).toHaveLength(titled.length)
  expect(new Set(exportedPaths.map((name) => name.toLowerCase())).size).toBe(exportedPaths.length)
  const refused = exportedPaths.filter(
    (name) =>
      name.length > 200 ||
      !name.startsWith('Notes/') ||
      name.split('/').some((part) => /^\.|[<>:"\\|?*]|[. ]$|^con(\.|$)/i.test(part)),
  )
  expect(refused).toEqual([])
})

test('lists missing files and exports everything else', async () => {
  await anna.ask(paths.me.person, { method: 'PATCH', body: { timezone: 'Europe/Berlin' } })
  const note = await anna.note('Pack')
  const lost = await attach(note, 'lost.png', 'the bytes')
  await anna.push(noteOp(note, { content: `Pack\n\n![my hat](${fileLink(lost)})` }))
  await attach(note, 'sun.png', 'the bytes')
  await announce(note, 'late.png', 3)
  await anna.push({
    entity: 'recording',
    entityId: newId(),
    payload: { itemId: note, recordedAt: '2026-03-02T09:12:00.000Z', durationMs: 1000 },
  })
  const { dataFolder } = server.context.settings
  rmSync(filePath(dataFolder, anna.userId, { id: lost, belongsTo: 'attachment' }))

  for (const format of ['markdown', 'json'] as const) {
    const archive = await download(format)
    expect(readArchiveEnd(archive.subarray(-ARCHIVE_END_BYTES))).toEqual({
      isWhole: true,
      lacksFiles: true,
    })
    const { [MISSING_FILES]: missing, ...files } = unzip(archive)
    expect(missing?.match(/[^/\n]+\.(png|wav)$/gm)).toEqual([
      'lost.png',
      'late.png',
      'Recording 2026-03-02 10.12.wav',
    ])
    expect(Object.keys(files).filter((name) => name.endsWith('.png'))).toHaveLength(1)
  }
  expect((await exported())['Notes/Pack.md']).toMatch(/\nPack\n\nmy hat\n\n!\[sun\.png\]/)
  const archive = await download()
  // A note can have an archive attached. If the download breaks off 100 bytes after the attachment,
  // it contains the end of an archive, but isn't whole.
  const cutAfterAttachedArchive = Buffer.concat([archive, Buffer.alloc(100)])
  for (const cut of [archive.subarray(0, -30), cutAfterAttachedArchive])
    expect(readArchiveEnd(cut).isWhole).toBe(false)
})

test('exports the current text of notes, even if the disk is full', async () => {
  const id = await anna.note('Pack')
  const note = anna.rows.find(notes, id)
  if (!note) throw new Error('The note was not saved.')
  const change = (document: Doc) => document.getText('body').insert(4, ' soon')
  changeNoteText(anna.rows, note, { now: new Date().toISOString(), change })
  const { db } = server.context
  const { page_count: pages } = db.prepare(Sql`PRAGMA page_count`).get() ?? {}
  db.exec(Sql`PRAGMA max_page_count = ${Number(pages)}`)
  const files = await exported()
  db.exec(Sql`PRAGMA max_page_count = 1000000`)
  expect(files['Notes/Pack soon.md']).toContain('\nPack soon\n')
})

test('never sends an incomplete archive, even if many are requested at once', async () => {
  const content = 'A few *words*. '.repeat(2000)
  const ids = Array.from({ length: 100 }, () => newId())
  await anna.push(...ids.map((id) => noteOp(id, { content, source: 'text' })))
  const answers = await Promise.all(
    Array.from({ length: 12 }, async () => {
      const answer = await anna.ask(`${paths.me.export}?format=markdown`)
      return answer.ok ? unzip(Buffer.from(await answer.arrayBuffer())) : answer.status
    }),
  )
  const archives = answers.filter((answer) => answer !== 503)
  expect(archives.length).toBeGreaterThan(0)
  for (const files of archives) expect(Object.keys(files).length).toBeGreaterThan(ids.length)

  // A cancelled export makes room for a new one.
  const cancelled = [1, 2].map(() => anna.ask(`${paths.me.export}?format=markdown`))
  for (const answer of cancelled) await (await answer).body?.cancel()
  const ask = async () => (await anna.ask(`${paths.me.export}?format=json`)).status
  await expect.poll(ask).toBe(200)
})

test('exports that nobody reads don’t block later ones', async () => {
  const path = `${paths.me.export}?format=json`
  const statusOf = async (method: string) => (await anna.ask(path, { method })).status
  for (let count = 0; count < 3; count++) expect(await statusOf('HEAD')).toBe(200)

  // Too large for the buffers of a connection, so these exports can't end by themselves.
  await attachPhotos()
  expect([await statusOf('GET'), await statusOf('GET'), await statusOf('GET')]).toEqual([
    200, 200, 503,
  ])
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const askLater = () => {
    vi.setSystemTime(Date.now() + 31_000)
    return statusOf('GET')
  }
  await expect.poll(askLater).toBe(200)
})

test('refuses an export without a session or in an unknown format', async () => {
  expect((await fetch(`${server.url}${paths.me.export}?format=json`)).status).toBe(401)
  expect((await anna.ask(`${paths.me.export}?format=pdf`)).status).toBe(400)
})

test('stops a running export when the session ends', async () => {
  const ids = Array.from({ length: 100 }, () => newId())
  const content = 'A few words. '.repeat(20_000)
  for (const id of ids) await anna.push(noteOp(id, { content, source: 'text' }))
  await expectEndWithSession()
})

test('stops an export that is already sending files when the session ends', async () => {
  await attachPhotos()
  await expectEndWithSession()
})

async function attachPhotos(): Promise<void> {
  const note = await anna.note('Photos')
  for (let number = 0; number < 10; number++) {
    await attach(note, `${number}.png`, 'x'.repeat(3_000_000))
  }
}

async function expectEndWithSession(): Promise<void> {
  const answer = await anna.ask(`${paths.me.export}?format=json`)
  const reader = answer.body?.getReader()
  await reader?.read()
  server.context.sessions.endAllOf(anna.userId)
  const readAll = async () => {
    while (!(await reader?.read())?.done) {
      // Discards the data until the download breaks off.
    }
  }
  await expect(readAll()).rejects.toThrow()
}

function filingOp(id: NoteId, categoryId: string) {
  return { entity: 'item_category', entityId: id, payload: { categoryId } }
}

async function download(format = 'markdown'): Promise<Buffer> {
  const answer = await anna.ask(`${paths.me.export}?format=${format}`)
  return Buffer.from(await answer.arrayBuffer())
}

const exported = async (format?: string) => unzip(await download(format))

async function announce(noteId: NoteId, filename: string, byteSize: number) {
  const file = { id: newId(), kind: 'image', mime: 'image/png', inline: false, filename, byteSize }
  const body = { ...file, addedAt: new Date().toISOString() }
  const answer = await anna.ask(paths.files.upload(noteId), { method: 'POST', body })
  return createAttachmentUploadResponseSchema.parse(await answer.json())
}

async function attach(noteId: NoteId, filename: string, bytes: string): Promise<string> {
  const { attachment, uploadUrl } = await announce(noteId, filename, bytes.length)
  await fetch(uploadUrl ?? '', { method: 'PUT', body: bytes })
  return attachment.id
}
