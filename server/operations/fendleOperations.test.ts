import { idFrom, newId } from '@fendles/core/ids/recordId'
import {
  account_layouts,
  fendles,
  noteFilings,
  smart_fendles,
} from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { NO_CONTENTS } from '@fendles/core/wire/restoreFendle'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { startTestServer, type TestServer } from '../testServer'
import { MAX_NOTES_AT_ONCE } from './fendleDeletion'
import {
  fendleOp,
  minutesFromNow,
  noteOp,
  openTestAccount,
  type TestAccount,
  type TestOp,
} from './testAccount'
import { saveManyNotes } from './testManyNotes'

let server: TestServer
let anna: TestAccount
let [books, films, novels, note] = ['', '', '', '']

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())
beforeEach(async () => {
  anna = await openTestAccount(server)
  ;[books, films, novels, note] = [newId(), newId(), newId(), newId()]
  await anna.push(
    fendleOp(books, { name: 'Books', parentId: null, color: '#112233' }),
    fendleOp(films, { name: 'Films', parentId: null }),
    fendleOp(novels, { name: 'Novels', parentId: books }),
    noteOp(note, { content: 'Middlemarch', source: 'text' }),
  )
})

test.each<[string, Record<string, unknown>, string]>([
  [
    'an icon change from an old app that also sends an outdated name',
    { name: 'Old', parentId: null, icon: '📚' },
    'applied',
  ],
  ['a name that another fendle has in the plural', { name: ' film ' }, 'not_valid'],
  ['a move into one of its own sub-fendles', { parentId: 'novels', sortOrder: 0 }, 'not_valid'],
  ['a move out of a fendle that isn’t its parent', { onlyIfIn: newId() }, 'stale'],
  [
    'an automatic colour, which is only for fendles without one',
    { color: '#000000', onlyIfNoColor: true },
    'stale',
  ],
])('keeps a fendle’s name, parent and colour after %s', async (_what, change, outcome) => {
  const parents: Record<string, string> = { novels }
  const parentId = parents[String(change.parentId)]
  const payload = parentId ? { ...change, parentId } : change
  expect(await anna.outcomes(fendleOp(books, payload))).toEqual([outcome])
  expect(anna.rows.find(fendles, books)).toMatchObject({
    name: 'Books',
    parent_id: null,
    color: '#112233',
  })
})

test('renames a fendle that moves up next to one with the same name', async () => {
  const [inner, inbox] = [newId(), newId()]
  await anna.push(
    fendleOp(inner, { name: 'Films', parentId: books }),
    fendleOp(inbox, { name: 'Inbox', parentId: books }),
    fendleOp(inner, { parentId: null, onlyIfIn: books }),
    fendleOp(books, {}, { op: 'delete' }),
  )
  const moved = [inner, inbox].map((id) => anna.rows.find(fendles, id))
  expect(moved).toMatchObject([
    { name: 'Films (Books)', parent_id: null },
    { name: 'Inbox (Books)', parent_id: null },
  ])
})

test('limits how deeply fendles are nested when they are created, moved or restored', async () => {
  const chain = Array.from({ length: 50 }, () => newId())
  const below = (id: string, parentId: string | null) => fendleOp(id, { name: id, parentId })
  await anna.push(...chain.map((id, level) => below(id, chain[level - 1] ?? null)))
  const [top = '', ...others] = chain
  const deepest = others.at(-1) ?? ''
  expect(await anna.outcomes(below(newId(), deepest))).toEqual(['not_valid'])
  expect(await anna.outcomes(fendleOp(top, { parentId: books }))).toEqual(['not_valid'])

  await anna.push(fendleOp(films, {}, { op: 'delete' }))
  const body = { ...NO_CONTENTS, childIds: [top], told: [] }
  const putBack = await anna.ask(paths.fendle.restore(idFrom(films)), {
    method: 'POST',
    body,
  })
  expect(await putBack.json()).toMatchObject({ code: 'too-deep' })
})

test('deleting a fendle moves the notes still on it to the Inbox, and its sub-fendles to the top level', async () => {
  const clientUpdatedAt = minutesFromNow(1)
  await anna.push(filing(note, books), fendleOp(books, {}, { op: 'delete', clientUpdatedAt }))
  expect(anna.rows.find(fendles, novels)?.parent_id).toBe(null)
  expect(fendlesOf(note)).toEqual([anna.inboxId])
  expect(await anna.outcomes(filing(note, books), fendleOp(books, { name: 'Back' }))).toEqual([
    'fendle_not_found',
    'stale',
  ])
  // A fendle created inside the deleted one moves to the top level.
  const thrillers = newId()
  await anna.push(fendleOp(thrillers, { name: 'Thrillers', parentId: books }))
  expect(anna.rows.find(fendles, thrillers)?.parent_id).toBe(null)
  const [refused] = await anna.push(fendleOp(anna.inboxId, {}, { op: 'delete' }))
  expect(refused).toMatchObject({ code: 'not_valid', message: 'The Inbox can’t be deleted.' })
})

test('deletes a fendle with many notes in several steps', async () => {
  const noteIds = saveManyNotes(anna.rows, idFrom(books), MAX_NOTES_AT_ONCE + 1)
  const deletion = { ...fendleOp(books, {}, { op: 'delete' }), opId: newId() }
  expect(await anna.outcomes(deletion)).toEqual(['not_started'])
  expect(anna.rows.find(fendles, books)).toMatchObject({ deleted_at: null })
  expect(await anna.outcomes(deletion)).toEqual(['applied'])
  expect(anna.rows.find(fendles, books)).not.toMatchObject({ deleted_at: null })
  const live = anna.rows.where(noteFilings, Sql`"deleted_at" IS NULL`)
  const inInbox = live.filter(({ category_id }) => category_id === anna.inboxId)
  expect(new Set(inInbox.map(({ item_id }) => item_id))).toEqual(new Set(noteIds))
})

test('notes end up in the Inbox if their fendle is deleted again while it is being restored', async () => {
  const noteIds = saveManyNotes(anna.rows, anna.inboxId, MAX_NOTES_AT_ONCE - 1)
  await anna.push(fendleOp(books, {}, { op: 'delete' }))
  const memberships = noteIds.map((itemId) => ({ itemId, assignedBy: 'user' }))
  const body = { ...NO_CONTENTS, memberships, told: [] }
  const restoring = anna.ask(paths.fendle.restore(idFrom(books)), { method: 'POST', body })
  const isBack = () => anna.rows.find(fendles, books)?.deleted_at === null
  await expect.poll(isBack, { interval: 1 }).toBe(true)
  await anna.push(fendleOp(books, {}, { op: 'delete' }))
  await restoring
  expect(new Set(noteIds.flatMap((id) => anna.fendlesOf(id)))).toEqual(new Set([anna.inboxId]))
})

test.each([
  ['before', 1],
  ['after', 3],
])(
  'keeps a fendle in its new place if it was moved %s another device deleted its old parent',
  async (_when, minutes) => {
    const clientUpdatedAt = minutesFromNow(2)
    const moved = { parentId: films, sortOrder: 0 }
    await anna.push(
      fendleOp(novels, moved, { clientUpdatedAt: minutesFromNow(minutes) }),
      fendleOp(novels, { parentId: null, onlyIfIn: books }, { clientUpdatedAt }),
      fendleOp(books, {}, { op: 'delete', clientUpdatedAt }),
    )
    expect(anna.rows.find(fendles, novels)?.parent_id).toBe(films)
  },
)

test('a new note for a fendle that was deleted in the meantime goes to the Inbox', async () => {
  const late = newId()
  await anna.push(fendleOp(books, {}, { op: 'delete' }))
  const ops = [noteOp(late, { content: 'Emma', source: 'text' }), filing(late, books)]
  expect(await anna.outcomes(...ops)).toEqual(['applied', 'applied'])
  expect(fendlesOf(late)).toEqual([anna.inboxId])
})

test('merges a new fendle “book” into the existing “Books”', async () => {
  const twin = newId()
  const [made, filed, deleted] = await anna.push(
    fendleOp(twin, { name: 'book', parentId: null }),
    filing(note, twin),
    fendleOp(twin, {}, { op: 'delete' }),
  )
  expect(made).toMatchObject({ result: 'applied', canonicalId: books })
  expect(filed?.result).toBe('applied')
  expect(deleted).toMatchObject({ result: 'applied', canonicalId: books })
  expect(fendlesOf(note)).toEqual([books])
})

test('refuses a move if another device has already moved the note from the same fendle to a different one', async () => {
  // Both moves were made offline, so both are based on revision 0.
  const first = move(note, [], [books], 0)
  const second = move(note, [books], [films], 0)
  expect(await anna.outcomes(first, second)).toEqual(['applied', 'applied'])
  const [refused] = await anna.push(move(note, [books], [novels]))
  const state = { currentCategoryIds: [films], membershipRevision: 2 }
  expect(refused).toMatchObject({ code: 'fendles_changed', ...state })
  expect(await anna.outcomes(move(note, [films], [newId()]))).toEqual(['fendle_not_found'])
  expect(await anna.outcomes(move(note, [books], [films]))).toEqual(['applied'])
  expect(anna.rows.find(notes, note)?.classification_status).toBe('corrected')
})

/** What a device sends to delete a fendle: first it takes the notes off. All operations have the same time. */
function deletion(fendleId: string, { toInbox = false } = {}): TestOp[] {
  const at = { clientUpdatedAt: minutesFromNow(deletions++ / 60) }
  const inbox = toInbox ? [{ ...filing(note, anna.inboxId), ...at }] : []
  const off = { ...filing(note, fendleId), op: 'delete' as const, ...at }
  return [off, ...inbox, fendleOp(fendleId, {}, { op: 'delete', ...at })]
}
let deletions = 0

const byServer = (categoryId: string): TestOp => ({
  entity: 'item_category',
  entityId: note,
  payload: { categoryId, assignedBy: 'llm' },
})

test.each<[what: string, () => TestOp[], fendlesAfter: () => string[]]>([
  [
    'each device adds another fendle',
    () => [move(note, [books], [books, films]), move(note, [books], [books, novels])],
    () => [books, films, novels],
  ],
  [
    'one device moves the note, an older app adds another fendle in its second waiting move',
    () => {
      const { payload, ...added } = move(note, [books], [books, novels])
      const older = { ...added, payload: { ...payload, expectedCategoryIds: undefined } }
      return [move(note, [books], [films]), older]
    },
    () => [films, novels],
  ],
  [
    'one device deletes the note’s fendle, the other moves the note',
    () => [...deletion(books, { toInbox: true }), move(note, [books], [films])],
    () => [films],
  ],
  [
    'one device moves the note, the other deletes its old fendle',
    () => [move(note, [books], [films]), ...deletion(books, { toInbox: true })],
    () => [films],
  ],
  [
    'the server and the person both move the note',
    () => [
      { ...filing(note, books), op: 'delete' },
      byServer(novels),
      move(note, [books], [films]),
    ],
    () => [films],
  ],
  [
    'each device deletes one of the note’s two fendles',
    () => [filing(note, films), ...deletion(books), ...deletion(films)],
    () => [anna.inboxId],
  ],
  [
    'one device deletes the first of the note’s fendles, the other takes the note off the second',
    () => [filing(note, films), ...deletion(books), move(note, [books, films], [books])],
    () => [anna.inboxId],
  ],
  [
    'one device takes the note off its fendle and deletes it, an older app has moved it before',
    () => {
      const { payload, ...moved } = move(note, [books], [films], 0)
      const older = { ...moved, payload: { ...payload, expectedCategoryIds: undefined } }
      return [
        { ...filing(note, books), op: 'delete' },
        noteOp(note, {}, { op: 'delete' }),
        { ...older, clientUpdatedAt: minutesFromNow(-1) },
      ]
    },
    () => [films],
  ],
  ['a single device takes the note off all its fendles', () => [move(note, [books], [])], () => []],
])('combines changes to a note’s fendles: %s', async (...row) => {
  const [_what, ops, fendlesAfter] = row
  await anna.push(filing(note, books))
  expect(new Set(await anna.outcomes(...ops()))).toEqual(new Set(['applied']))
  expect(fendlesOf(note).sort()).toEqual(fendlesAfter().sort())
})

test('keeps the later of two saved layouts or smart fendles', async () => {
  const layout = (name: string, value: object, minutes: number) => ({
    entity: 'account_layout',
    entityId: anna.userId,
    payload: { name, value },
    clientUpdatedAt: minutesFromNow(minutes),
  })
  const smart = (name: string, minutes: number) => ({
    entity: 'smart_fendle',
    entityId: books,
    payload: { name, filters: { text: name } },
    clientUpdatedAt: minutesFromNow(minutes),
  })
  const outcomes = await anna.outcomes(
    layout('home', { order: [2] }, 2),
    layout('home', { order: [1] }, 1),
    layout('home', { order: 'x'.repeat(70_000) }, 3),
    smart('Later', 2),
    smart('Earlier', 1),
  )
  expect(outcomes).toEqual(['applied', 'stale', 'account_layout_refused', 'applied', 'stale'])
  expect(anna.rows.where(account_layouts, Sql`TRUE`)[0]?.value).toBe('{"order":[2]}')
  expect(anna.rows.find(smart_fendles, books)?.name).toBe('Later')
  const gone = { ...smart('', 3), op: 'delete' as const, payload: {} }
  expect(await anna.outcomes(gone, smart('Back', 4))).toEqual(['applied', 'applied'])
  expect(anna.rows.find(smart_fendles, books)).toMatchObject({ name: 'Back', deleted_at: null })
})

function filing(noteId: string, categoryId: string) {
  return { entity: 'item_category', entityId: noteId, payload: { categoryId } }
}

function move(noteId: string, before: string[], after: string[], expectedMembershipRevision = 9) {
  const payload = {
    itemId: noteId,
    itemContent: '',
    field: 'categories',
    oldValue: before,
    newValue: after,
    expectedCategoryIds: before,
    expectedMembershipRevision,
  }
  return { entity: 'correction', entityId: noteId, payload }
}

function fendlesOf(noteId: string) {
  return anna.rows
    .where(noteFilings, Sql`"item_id" = ? AND "deleted_at" IS NULL`, noteId)
    .map(({ category_id }) => category_id)
}
