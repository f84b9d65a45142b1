import { type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { testSession } from '@fendles/core/recipes/records/testRecords'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { planAddTypedLine } from '@fendles/core/shopping/linesOfList'
import { at } from '@fendles/core/values/at'
import { longestWait } from '@fendles/core/values/testProcessorTime'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import * as Y from 'yjs'
import { openTestWriter } from './notes/testWriter'
import {
  fendleOp,
  noteOp,
  openTestAccount,
  type TestAccount,
  type TestOp,
  thingOp,
} from './operations/testAccount'
import { saveManyNotes } from './operations/testManyNotes'
import { chat_threads, chat_turns, note_documents } from './storage/serverTables'
import { postInPieces } from './testPieces'
import { startTestServer, type TestServer } from './testServer'

const [longNote, smallFendle, largeFendle, list] = [newId(), newId(), newId(), newId()]
const [bookNote, taskNote, series, session] = [newId(), newId(), newId(), newId()]
const CHOIR = {
  kind: 'event',
  name: 'Choir',
  startsAt: '2026-03-02T10:00:00.000Z',
  endsAt: '2026-03-02T11:00:00.000Z',
}
const BOOK = 'word '.repeat(790_000)
const lineIds = Array.from({ length: 1000 }, () => newId())
const taskIds = Array.from({ length: 3000 }, () => newId())

let server: TestServer
let anna: TestAccount
let noteIds: NoteId[]
let soup: ThingId

beforeAll(async () => {
  server = await startTestServer()
  anna = await openTestAccount(server)
  await anna.allowAi()
  await pushAll([
    noteOp(longNote, { content: 'word '.repeat(100_000), source: 'text' }),
    fendleOp(smallFendle, { name: 'Choir' }),
    fendleOp(smallFendle, {}, { op: 'delete' }),
    fendleOp(largeFendle, { name: 'Trips' }),
    thingOp(list, { kind: 'task', name: 'Pack', state: 'open' }),
    ...lineIds.map((id) =>
      thingOp(id, { kind: 'task', name: 'Line', state: 'open', parentEntityId: list }),
    ),
    noteOp(bookNote, { content: BOOK, source: 'text' }),
    noteOp(taskNote, { content: 'Move house', source: 'text' }),
    ...taskIds.flatMap((id) => [
      thingOp(id, { kind: 'task', name: 'Box', state: 'open' }),
      { entity: 'item_entity', entityId: taskNote, payload: { entityId: id } },
    ]),
    thingOp(series, { ...CHOIR, repeatRule: 'FREQ=DAILY' }),
  ])
  noteIds = saveManyNotes(anna.rows, largeFendle, 3000)
  await anna.note('# Soup\n## Ingredients\n- 2 onions\n- 1 leek\n## Steps\n1. Boil for an hour.')
  const recipes = () => anna.rows.where(things, Sql`kind = 'recipe'`)
  await vi.waitFor(() => expect(recipes()).toHaveLength(1), 60_000)
  soup = at(recipes(), 0).id
  await anna.push(cookOp(ticks(0, 500), null))
  const now = new Date().toISOString()
  anna.rows.saveAll(
    things,
    Array.from({ length: 4000 }, () => ({
      id: newId(),
      kind: 'event',
      name: CHOIR.name,
      normalized_name: newId(),
      starts_at: CHOIR.startsAt,
      ends_at: CHOIR.endsAt,
      occurrence_of: series,
      occurrence_start: CHOIR.startsAt,
      created_at: now,
      updated_at: now,
    })),
  )
})
afterAll(() => server.stop())

/**
 * A test fails if the server is blocked for longer than this. Normally, a request blocks it for
 * less than 100 ms, or longer on a busy machine. A real fault takes seconds.
 */
const FAULT_MS = 400

type Heavy = [of: string, path: string, answer: string, body: () => string]

test.each<Heavy>([
  [
    'a request with millions of values',
    paths.sync.push,
    'too_large',
    () => `{"ops":[${'{},'.repeat(3e6)}{}]}`,
  ],
  [
    'a search as long as a book',
    paths.search.byMeaning,
    'too_large',
    () => json({ q: 'x '.repeat(2.5e6) }),
  ],
  [
    'a search full of underscores',
    paths.search.byMeaning,
    'results',
    () => json({ q: '_a __b ___c '.repeat(160) }),
  ],
  [
    'accepting 79,000 suggestions at once',
    paths.librarian.applyChangeSet(newId()),
    'too_large',
    () => json({ actionIds: Array.from({ length: 79_000 }, () => newId()) }),
  ],
  [
    'turning 90,000 empty lines into a list',
    paths.note.transformText,
    'patch',
    () => json({ action: 'list', content: `a${'\n'.repeat(90_000)}b` }),
  ],
  [
    'a thing with 20 MB of details',
    paths.sync.push,
    'not_valid',
    () => pushBody(thingOp(list, { attributes: { title: 'x'.repeat(20e6) } })),
  ],
  [
    'saving a note of 800,000 words',
    paths.sync.push,
    'applied',
    () => pushBody(noteOp(newId(), { content: 'word '.repeat(800_000), source: 'text' })),
  ],
  [
    'a note title as long as a book',
    paths.sync.push,
    'title is too long',
    () => pushBody(noteOp(longNote, { title: BOOK })),
  ],
  [
    'storing the last seen version of a note with 50,000 edits',
    paths.sync.push,
    'applied',
    () => pushBody(lookOp(50_000)),
  ],
  [
    'ticking 3,000 ingredients while cooking',
    paths.sync.push,
    'not_valid',
    () => pushBody(cookOp(ticks(0, 3000), ticks(3000, 6000))),
  ],
  ['ticking a list of 1,000 tasks', paths.sync.push, 'applied', () => pushBody(tickOp())],
  [
    'duplicating a note as long as a book',
    paths.note.duplicate(bookNote),
    '"replayed":false',
    () => json({ id: newId(), title: null, content: BOOK }),
  ],
  [
    'deleting a note with 3,000 tasks',
    paths.sync.push,
    'applied',
    () => pushBody(noteOp(taskNote, {}, { op: 'delete' })),
  ],
  [
    'restoring a note with 3,000 tasks',
    paths.sync.push,
    'applied',
    () => pushBody(noteOp(taskNote, {})),
  ],
  [
    'renaming a repeating event with 4,000 changed occurrences',
    paths.sync.push,
    'applied',
    () => pushBody(thingOp(series, { name: 'Choir practice' })),
  ],
  [
    'adding 900 lines to the shopping list',
    paths.sync.push,
    'applied',
    () => pushBody(shoppingOp(900)),
  ],
  [
    'putting the same recipe on the shopping list 600 times',
    paths.sync.push,
    'applied',
    () => pushBody(sameRecipeOp(600)),
  ],
  [
    'ticking a task in the same long note 1,000 times',
    paths.sync.push,
    'applied',
    () => pushBody(sameNoteOp(1000)),
  ],
  [
    'sending the text of the same long note 1,000 times',
    paths.sync.push,
    'applied',
    () => {
      const words = { noteId: longNote, stateVector: 'AA==', update: 'AAA=' }
      return pushBody({ ...fendleOp(newId(), { name: 'Tours' }), words: Array(1000).fill(words) })
    },
  ],
  [
    'deleting a fendle with 3,000 notes',
    paths.sync.push,
    'applied',
    () => pushBody(fendleOp(largeFendle, {}, { op: 'delete' })),
  ],
  [
    'restoring a fendle with 3,000 notes',
    paths.fendle.restore(largeFendle),
    'isUnshared',
    () => restoreBody(noteIds),
  ],
  [
    'restoring a fendle with the same long note listed 1,000 times',
    paths.fendle.restore(smallFendle),
    'isUnshared',
    () => restoreBody(Array(1000).fill(longNote)),
  ],
  // No retry, because the change would already be made and there would be nothing left to do.
])('%s doesn’t block other requests', { retry: 0 }, async (_of, path, answer, body) => {
  const headers = { ...(await anna.getHeaders()), 'content-type': 'application/json' }
  const sent = Buffer.from(body())
  const send = () => postInPieces(server.url + path, sent, headers).then((answer) => answer.text())
  const longest = await longestWait(async () => {
    let answered = await send()
    // The server does only a part of the work for each request. Devices repeat the request until everything is done.
    while (answered.includes('not_started')) answered = await send()
    expect(answered).toContain(answer)
  })
  expect(longest).toBeLessThan(FAULT_MS)
})

test('200 searches sent at once by one person don’t block other requests', async () => {
  const search = async () => {
    const answer = await anna.ask(`${paths.thing.searchFoods}?q=${'ab '.repeat(66)}`)
    expect(await answer.json()).toEqual({ foods: [] })
  }
  await search()
  const longest = await longestWait(() => Promise.all(Array.from({ length: 200 }, search)))
  expect(longest).toBeLessThan(FAULT_MS)
})

test('loading a conversation with 1,500 questions doesn’t block other requests', async () => {
  const id = newId()
  const now = new Date().toISOString()
  anna.rows.insert(chat_threads, { id, title: 'Cooking', created_at: now, updated_at: now })
  anna.rows.saveAll(
    chat_turns,
    Array.from({ length: 1500 }, (_, position) => ({
      id: newId(),
      thread_id: id,
      position,
      question_id: newId(),
      question: 'How long do I boil them?',
      asked_at: now,
      answer: 'A few words of an answer. '.repeat(40),
      answered_at: now,
      status: 'complete',
    })),
  )
  const longest = await longestWait(async () => {
    const answer = await anna.ask(paths.chat.messages(id))
    expect((await answer.json()).messages).toHaveLength(3000)
  })
  expect(longest).toBeLessThan(FAULT_MS)
})

test('creating the tasks of a list with 1,000 levels doesn’t block other requests', async () => {
  const id = newId()
  await anna.push(noteOp(id, { content: 'Pack', source: 'text' }))
  const writer = openTestWriter(anna.ask, id)
  await writer.exchange()
  const lines = Array.from({ length: 1000 }, (_, level) => `\n${'  '.repeat(level)}- [ ] ${level}`)
  writer.write(0, lines.join(''))
  const longest = await longestWait(async () => {
    await writer.exchange()
    const behind = () => anna.rows.find(note_documents, id)?.tasks_behind_since
    expect(behind()).not.toBeNull()
    await expect.poll(behind).toBeNull()
  })
  expect(longest).toBeLessThan(FAULT_MS)
})

const json = JSON.stringify

function pushBody(op: TestOp & { words?: object[] }): string {
  const stamp = { opId: newId(), op: 'upsert', clientUpdatedAt: new Date().toISOString() }
  return json({ ops: [{ ...stamp, ...op }] })
}

function restoreBody(notes: string[]): string {
  const memberships = notes.map((itemId) => ({ itemId, assignedBy: 'user' }))
  const inboxRemovals = notes.map((itemId) => ({ itemId, inboxId: anna.inboxId }))
  return json({ childIds: [], childNames: {}, memberships, inboxRemovals, entityFiles: [] })
}

function tickOp(): TestOp {
  const clientUpdatedAt = new Date().toISOString()
  const payload = { state: 'done', stateAt: clientUpdatedAt }
  const operations = lineIds.map((id) => ({
    opId: newId(),
    op: 'upsert',
    clientUpdatedAt,
    ...thingOp(id, payload),
  }))
  return { entity: 'task_action', entityId: list, payload: { operations } }
}

function cookOp(checkedUses: Tick[], seenUses: Tick[] | null): TestOp {
  const seen = seenUses && { fields: { checkedUses: seenUses }, deleted: false }
  const content = testSession({ checkedUses })
  const payload = { recipeId: soup, content, expectedRevision: 0, seen }
  return { entity: 'recipe_record', entityId: session, payload }
}

type Tick = { stepId: string; ingredientUseId: string }

function ticks(from: number, to: number): Tick[] {
  const length = to - from
  return Array.from({ length }, (_, n) => ({ stepId: `${from + n}`, ingredientUseId: 'onion' }))
}

function shoppingOp(lines: number): TestOp {
  const list = { recipes: [], sources: [], lines: [], aisles: [] }
  const context = { list, newId, now: new Date().toISOString() }
  const writes = Array.from({ length: lines }, (_, line) =>
    planAddTypedLine(`${line} g ${line % 2 ? 'rice' : `beans ${line}`}`, context),
  )
  return { entity: 'shopping_change', entityId: newId(), payload: { writes: writes.flat() } }
}

/** Each time under another id, and with a row that the device has seen. */
function sameRecipeOp(times: number): TestOp {
  const listed = Array.from({ length: times }, () => newId())
  const writes = listed.flatMap((id) => {
    const lineId = newId()
    const recipe = { recipeId: soup, title: 'Soup', servings: 1, scale: 1, baseServings: 1 }
    const source = { lineId, shoppingRecipeId: id, originalText: '2 onions' }
    return [
      { table: 'shopping_recipes', op: 'upsert', id, fields: recipe },
      { table: 'shopping_lines', op: 'upsert', id: lineId, fields: { name: 'onions' } },
      { table: 'shopping_sources', op: 'upsert', id: newId(), fields: source },
    ]
  })
  const seen = listed.map(() => ({ id: listed[0], changedAt: null }))
  return { entity: 'shopping_change', entityId: newId(), payload: { writes, seen } }
}

function sameNoteOp(times: number): TestOp {
  const clientUpdatedAt = new Date().toISOString()
  const operations = Array.from({ length: times }, () => ({
    opId: newId(),
    op: 'upsert',
    clientUpdatedAt,
    ...noteOp(longNote, { content: '- [x] a', contentBase: '- [ ] a' }),
  }))
  return { entity: 'task_action', entityId: list, payload: { operations } }
}

function lookOp(edits: number): TestOp {
  const document = new Y.Doc()
  const text = document.getText('body')
  for (let edit = 0; edit < edits; edit++) text.insert((edit * 7919) % (edit + 1), 'a')
  const state = Buffer.from(Y.encodeStateAsUpdate(document)).toString('base64')
  return {
    entity: 'note_look',
    entityId: longNote,
    payload: { state, lookedAt: new Date().toISOString() },
  }
}

async function pushAll(ops: TestOp[]): Promise<void> {
  for (let at = 0; at < ops.length; at += 100) await anna.push(...ops.slice(at, at + 100))
}
