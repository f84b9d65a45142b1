import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { shared_note_copies } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../database/testLibrary'
import { addRows, GONE, noteRow, rowTimes } from '../database/testRows'
import { createNoteOpenSender, type NoteOpenSender } from './noteOpenSender'

let db: TestLibrary
let sender: NoteOpenSender
let isOnline: boolean
let onNetworkChange: () => void
let requestedIds: string[]
let answer: (noteId: string) => Response

beforeEach(async () => {
  db = await openTestLibrary()
  isOnline = true
  requestedIds = []
  answer = () => Response.json({ status: 'reading' })
  const imported = { source: 'import', import_id: 'zip' } as const
  await addRows(db, notes, [
    noteRow({ id: 'typed' }),
    noteRow({ id: 'import-1', ...imported }),
    noteRow({ id: 'import-2', ...imported }),
    noteRow({ id: 'import-3', ...imported }),
    noteRow({ id: 'deleted', ...imported, ...GONE }),
  ])
  await addRows(db, shared_note_copies, [{ id: 'shared', ...rowTimes }])
  sender = createNoteOpenSender({
    userId: TEST_USER,
    db,
    api: {
      baseUrl: 'http://server.test',
      getHeaders: async () => ({}),
      async fetch(url) {
        const noteId = String(url).split('/').at(-2) ?? ''
        requestedIds.push(noteId)
        return answer(noteId)
      },
    },
    network: {
      isOnline: () => isOnline,
      subscribe(listener) {
        onNetworkChange = listener
        return () => {}
      },
    },
    signal: new AbortController().signal,
    onError: (_context, error) => {
      throw error
    },
  })
})
afterEach(async () => {
  await sender.stop()
  await db.close()
})

const waiting = async () =>
  (
    await db.getAll<{ name: string }>(
      Sql`SELECT name FROM client_state WHERE name GLOB 'note-open:*'`,
    )
  ).map(({ name }) => name.slice('note-open:'.length))

const failure =
  (status: number, headers = {}) =>
  () =>
    new Response('', { status, headers })

// "reading" means that the server is now reading the page that the note links to.
test.each([
  { what: 'a typed note', opened: 'typed', result: 'not_needed', isAsked: false },
  { what: 'a deleted note', opened: 'deleted', result: 'not_needed', isAsked: false },
  { what: 'an imported note', result: 'reading' },
  { what: 'a shared note', opened: 'shared', result: 'reading' },
  {
    what: 'a note when the response has an unknown status',
    answers: () => Response.json({ status: 'new words' }),
    result: 'not_needed',
  },
  {
    what: 'a note when the response is empty',
    answers: () => new Response(''),
    result: 'not_needed',
  },
  {
    what: 'a note that the server doesn’t have',
    answers: () => Response.json({ error: 'not_found' }, { status: 404 }),
    result: 'not_needed',
  },
  { what: 'a note when a proxy responds with a 404', answers: failure(404), result: 'offline' },
  { what: 'a note while the server is down', answers: failure(503), result: 'offline' },
  { what: 'a note while offline', online: false, result: 'offline', isAsked: false },
])(
  'opening $what gives "$result"',
  async ({ opened = 'import-1', answers = answer, online = true, result, isAsked = true }) => {
    answer = answers
    isOnline = online
    const isLater = result === 'offline'
    expect(await sender.opened(idFrom(opened))).toEqual(isLater ? result : { status: result })
    expect(requestedIds).toEqual(isAsked ? [opened] : [])
    expect(await waiting()).toEqual(isLater ? [opened] : [])
  },
)

test('once online, tells the server about notes opened offline, until a request fails', async () => {
  isOnline = false
  for (const noteId of [
    idFrom<NoteId>('import-3'),
    idFrom<NoteId>('import-1'),
    idFrom<NoteId>('import-2'),
  ])
    await sender.opened(noteId)
  sender.start()
  expect(requestedIds).toEqual([])

  isOnline = true
  answer = (noteId) => (noteId === 'import-2' ? failure(500)() : Response.json({}))
  onNetworkChange()
  await expect.poll(() => requestedIds).toContain('import-2')
  expect(await waiting()).toEqual(['import-2', 'import-3'])
  expect(requestedIds).toEqual(['import-1', 'import-2'])

  answer = () => Response.json({})
  await sender.flush?.()
  expect(await waiting()).toEqual([])
})

test('retries a busy server after the time it asked for', async () => {
  const startedAt = performance.now()
  answer = failure(429, { 'retry-after': '0.2' })
  expect(await sender.opened(idFrom('import-1'))).toBe('offline')
  answer = () => Response.json({ status: 'reading' })
  await expect.poll(waiting).toEqual([])
  expect(performance.now() - startedAt).toBeGreaterThan(190)
  expect(requestedIds).toEqual(['import-1', 'import-1'])
})
