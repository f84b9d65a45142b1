/*
 * Runs the client against a real database in a temporary folder and checks what happens to unsent
 * work when it signs in or out, loses its connection or loses its storage. Requests go through
 * `answer`, which takes token and upload replies from `server` and passes the sync stream on to a
 * real test server. Tests cause failures by replacing fields of `server` or options of `open`.
 * `open` keeps the client in a shared variable that the helpers and the cleanup use, so each test
 * has to call it.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type AccountId, idFrom, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { writeStamp } from '../database/accountStamp'
import { StorageUnavailableError } from '../database/storageErrors'
import { testPlatform } from '../database/testLibrary'
import { noteRow } from '../database/testRows'
import { startTestSyncServer, type TestSyncServer } from '../database/testSyncServer'
import { testFiles } from '../files/testFiles'
import { openNoteDraft } from '../note-text/noteDraft'
import { MAIN_QUEUE_SQL } from '../schema/uploadQueue'
import { makeNote } from '../writes/notes/makeNote'
import type { WriteContext } from '../writes/runWrite'
import type { LibraryClient } from './libraryClient'
import { openClient } from './openClient'

let folder: string
let stream: TestSyncServer
let userId: AccountId
let client: LibraryClient
/**
 * `answer` looks these up on each request, so a test can replace them while the client is open.
 */
let server: { token: () => Promise<Response>; pushed: string[]; push: () => string }

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'fendles-client-'))
  stream = await startTestSyncServer()
  userId = newId()
  server = { token: async () => tokenFor(userId), pushed: [], push: () => 'applied' }
})
afterEach(async () => {
  // The client goes first, as it still uses the server and the folder. Some tests have closed it
  // already, so closing twice has to work.
  await client.close()
  await stream.stop()
  await rm(folder, { recursive: true })
})

/**
 * Expires in 3,600,000 ms, which is an hour, so no token runs out during a test.
 */
const tokenFor = (account: string) =>
  Response.json({
    token: 'test',
    endpoint: stream.endpoint,
    userId: account,
    expiresAt: new Date(Date.now() + 3_600_000).toISOString(),
  })

const answer: typeof fetch = async (url, options) => {
  if (String(url).endsWith(paths.sync.token)) return server.token()
  if (String(url).startsWith(stream.endpoint)) return fetch(url, options)
  // Whatever is neither a token request nor the stream counts as an upload, with its changes in
  // `ops`.
  const { ops } = JSON.parse(String(options?.body))
  // `push` runs before anything is recorded. If it throws, the whole request fails and `pushed`
  // stays as it was.
  const results = ops.map(({ opId }: { opId: string }) => ({ opId, result: server.push() }))
  server.pushed.push(...ops.map(({ entityId }: { entityId: string }) => entityId))
  return Response.json({ results })
}

/**
 * Throws, as `fetch` does without a network. If it returned errors instead, the client would eventually treat the
 * change as refused.
 */
function noNetwork(): never {
  throw new TypeError('fetch failed')
}

/**
 * `changes` replaces whole options: a test that passes `api` has to supply its address, headers
 * and `fetch` again. Opening doesn't sign in.
 */
async function open(changes: Partial<Parameters<typeof openClient>[0]> = {}) {
  client = await openClient({
    userId,
    platform: testPlatform(folder),
    files: testFiles(folder),
    api: { baseUrl: 'http://server.test', getHeaders: async () => ({}), fetch: answer },
    isSignedIn: () => true,
    network: { isOnline: () => true, subscribe: () => () => {} },
    onError: () => {},
    ...changes,
  })
  return client
}

/**
 * Inserts the row and queues its upload in one write, so the note is visible here and also counts
 * as unsent. The returned id is the one that later turns up in `server.pushed`.
 */
async function addNote(ctx: WriteContext, content: string) {
  const id = ctx.newId()
  await ctx.insert(notes, noteRow({ id, content, user_id: ctx.userId }))
  await ctx.queue({ entity: 'item', entityId: id, op: 'upsert', payload: { content } })
  return id
}

const notesHere = () => client.db.getAll(Sql`SELECT content FROM items`)
const status = () => client.status.getSnapshot()

test('saves a change on the device immediately, then on the server', async () => {
  await open()
  // An open library has no session yet, and `write` needs one to know whose change it is.
  await expect(client.write(addNote, 'Too early')).rejects.toThrow('Sign in before saving')
  await client.signIn()

  const liveNotes = client.live(Sql`SELECT content FROM items`)
  // Compares identity: asking for the same query again must return the same object, not an equal
  // one.
  expect(client.live(Sql`SELECT content FROM items`)).toBe(liveNotes)
  // Record all rows that were shown. The test server never streams the note back, so it soon disappears again.
  const shown: unknown[] = []
  const stop = liveNotes.subscribe(() => shown.push(liveNotes.getSnapshot().rows))
  const id = await client.write(addNote, 'Soup')
  await expect.poll(() => shown).toContainEqual([{ content: 'Soup' }])
  stop()

  await client.send()
  // An exact match, so this also fails if the note was sent twice.
  expect(server.pushed).toEqual([id])
  await expect.poll(status).toMatchObject({
    connection: 'online',
    firstLoadComplete: true,
    searchIndex: 'ready',
    trouble: null,
    unsent: { total: 0 },
  })
})

test.each([
  ['no network', noNetwork, 'unreachable'],
  [
    'a refusal by the server',
    async () => Response.json({ error: 'signed_out' }, { status: 401 }),
    'refused',
  ],
])('a library opens despite %s, and its status reports the problem', async (_case, token, kind) => {
  // Uploads fail as well, so that the note is still unsent when the status is checked.
  Object.assign(server, { token, push: noNetwork })
  await open()
  // Signing in only claims the library on the device and doesn't wait for a token, so it succeeds
  // in both cases.
  expect(await client.signIn()).toMatchObject({ result: 'signed_in' })
  await client.write(addNote, 'Soup')
  await expect.poll(status).toMatchObject({ trouble: { kind }, unsent: { changes: 1 } })
})

test('keeps another account’s unsent work until the person agrees to lose it', async () => {
  await open()
  await client.signIn()
  server.push = noNetwork
  await client.write(addNote, 'Not sent')
  // Changes the owner in the database behind the client's back. This comes after the write,
  // because `write` checks the owner too.
  await client.db.writeTransaction((tx) => writeStamp(tx, idFrom('other')))

  const question = await client.signIn()
  // Also narrows the type, so that `approval` can be read below.
  if (question.result !== 'needs_decision') throw new Error('The client should need a decision.')
  expect(question).toMatchObject({ unsent: { total: 1 } })
  expect(await notesHere()).toHaveLength(1)

  const { approval: discard } = question
  // The approval comes from the question itself, so it covers the work that the person was told
  // about.
  expect(await client.signIn({ discard })).toEqual({ result: 'signed_in' })
  expect(await notesHere()).toEqual([])
})

test('signing out keeps unsent work until the person agrees to lose it', async () => {
  await open()
  await client.signIn()
  server.push = noNetwork
  await client.write(addNote, 'Not sent')

  const refused = await client.signOut()
  if (refused.result !== 'unsent') throw new Error('The note is gone.')
  expect(refused.unsent.total).toBe(1)
  // A refused sign-out returns before the session ends, so the person is still signed in.
  expect(client.userId).toBe(userId)

  expect(await client.signOut({ discard: refused.approval })).toEqual({ result: 'signed_out' })
  expect(client.userId).toBeNull()
  // Signing out wipes the library but leaves it open, so it can still be queried.
  expect(await notesHere()).toEqual([])
})

test('signing out asks before losing text that was just typed, and the note stays editable', async () => {
  // Offline, so the typed text can't reach the server before the sign-out.
  await open({ network: { isOnline: () => false, subscribe: () => () => {} } })
  await client.signIn()
  const { id } = await client.write(makeNote, { content: 'Soup' })
  const note = client.openNoteText(id)
  // The document is null until the note's text has loaded.
  await expect.poll(() => note.doc).not.toBeNull()
  note.doc?.getText('body').insert(0, 'Tomato ')
  // Nothing was flushed by hand: `signOut` saves the typing itself before it counts unsent work.
  expect(await client.signOut()).toMatchObject({ result: 'unsent', unsent: { noteTexts: 1 } })
  note.doc?.getText('body').insert(0, 'Hot ')
  await note.flushLocal()
  // Both insertions went in at position 0: "Soup" became "Tomato Soup", then "Hot Tomato Soup".
  expect(await notesHere()).toEqual([{ content: 'Hot Tomato Soup' }])
  expect(note.getSnapshot().status.editable).toBe(true)
  await client.close()
  expect(note.getSnapshot().status.editable).toBe(false)
})

test('sends nothing if the library’s owner is no longer signed in', async () => {
  let isSignedIn = true
  await open({ isSignedIn: () => isSignedIn })
  await client.signIn()
  await expect.poll(status).toMatchObject({ connection: 'online' })
  // `isSignedIn` is asked for each request's headers, so this takes effect without opening the
  // client again.
  isSignedIn = false
  // Writing still works, because it needs only the session on this device.
  await client.write(addNote, 'Mine alone')
  // Makes the client ask for a token again, which now fails before any request leaves.
  await client.reconnect()
  await expect.poll(status).toMatchObject({ trouble: { kind: 'refused' } })
  await client.send()
  expect(server.pushed).toEqual([])
  // The server didn't say that it has lost the library, so the next person isn't warned about that.
  expect(await client.flush()).toMatchObject({ changes: 1, onlyHere: 0 })
})

test.each([
  ['the sign-in token can’t be renewed', () => Promise.reject(new Error('No answer.')), answer],
  [
    'this device is signed out',
    async () => ({}),
    async () => Response.json({ error: 'signed_out' }, { status: 401 }),
  ],
])('the tasks of a note wait for its text while %s', async (_case, headers, fetch) => {
  // Collects the client's network listeners, so that the test can set off retries without waiting
  // for delays.
  const listeners = new Set<() => void>()
  const errors: string[] = []
  const getHeaders = vi.fn(headers)
  await open({
    api: { baseUrl: 'http://server.test', getHeaders, fetch },
    network: {
      isOnline: () => true,
      subscribe(listener) {
        listeners.add(listener)
        return () => listeners.delete(listener)
      },
    },
    onError: (context) => errors.push(context),
  })
  await client.signIn()
  const { id } = await client.write(makeNote, { content: 'Soup' })
  // Drops the queued creation of the note, so that what is held below stems from the text typed
  // next.
  await client.db.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
  const note = client.openNoteText(id)
  await expect.poll(() => note.doc).not.toBeNull()
  note.doc?.getText('body').insert(0, '- [ ] Leek\n')
  await note.flushLocal()
  const held = Sql`SELECT name FROM client_state WHERE name GLOB 'note-edit-dependency:*'`
  const heldBefore = await client.db.getAll(held)
  // Without this, two empty lists would pass the comparison at the end.
  expect(heldBefore).not.toEqual([])
  await expect
    .poll(() => {
      // Acts as if the network had just come back. Over 50 failed requests show that the tasks
      // aren't given up after some number of attempts.
      for (const retryNow of listeners) retryNow()
      return getHeaders.mock.calls.length
    })
    .toBeGreaterThan(50)
  expect(await client.db.getAll(held)).toEqual(heldBefore)
  // Being unable to send is expected here, so it mustn't be reported as an error.
  expect(errors).toEqual([])
})

test('another window takes the library, and this window takes it back', async () => {
  const platform = testPlatform(folder)
  // Both openings use this platform object, so `lastCall` holds the options of the latest one.
  const openDatabase = vi.spyOn(platform, 'openDatabase')
  await open({ platform })
  await client.signIn()
  await client.write(addNote, 'Soup')
  const draft = await openNoteDraft(client)
  draft.doc.getText('body').insert(0, 'Letter to mum')
  let isTold = false
  // Runs while the library closes and notes whether the status had changed by then.
  client.saveBeforeClosing(async () => {
    isTold = status().storageProblem?.kind === 'held_by_other_tab'
  })

  // Plays the part of the other window asking for the library. The handler doesn't return a
  // promise, hence the polling.
  openDatabase.mock.lastCall?.[0].onWanted?.()
  await expect.poll(() => client.phase).toBe('unavailable')
  // The status changes before the file closes, so that the person stops writing.
  expect(isTold).toBe(true)
  expect(() => client.db).toThrow('not open')

  // Closes the first client for good, since `open` is about to replace the shared variable.
  await client.close()
  await open({ platform, takeOver: true })
  expect(openDatabase.mock.lastCall?.[0].takeOver).toBe(true)
  await client.signIn()
  expect(await notesHere()).toEqual([{ content: 'Soup' }])
  const { doc } = await openNoteDraft(client)
  // The test never saved the draft itself, so the text is back only because the client kept it.
  expect(doc.getText('body').toString()).toBe('Letter to mum')
})

test('the client has no library on a device that can’t store anything', async () => {
  const problem = { kind: 'blocked', detail: 'A private window.' }
  // Only this kind of error leaves a client without a library. With others, `openClient` rejects.
  const openDatabase = () => Promise.reject(new StorageUnavailableError(problem))
  await open({ platform: { ...testPlatform(folder), openDatabase } })
  expect(client.phase).toBe('unavailable')
  expect(status().storageProblem).toEqual(problem)
  await expect(client.signIn()).rejects.toThrow('not open')
})
