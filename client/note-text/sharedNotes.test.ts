import { idFrom, type NoteId, newId } from '@fendles/core/ids/recordId'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { note_doc_downloads } from '@fendles/core/schema/noteTables'
import {
  ended_shares,
  shared_note_access,
  shared_note_copies,
} from '@fendles/core/schema/sharingTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { base64OfBytes } from '@fendles/core/values/base64'
import { afterEach, beforeEach, expect, test } from 'vitest'
import * as Y from 'yjs'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../database/testLibrary'
import { addRows, rowTimes } from '../database/testRows'
import { restoreTyping } from '../library/restoreTyping'
import { countUnsent } from '../library/unsentWork'
import { readOnce } from '../reads/makeRead'
import { storeUpdate } from '../writes/note-document/changeStoredDocument'
import { documentOf } from '../writes/note-document/storedDocument'
import { runWrite, type WriteContext } from '../writes/runWrite'
import { discardKeptText, keepTextAsOwnNote, keptTextsOf, keptTextsRead } from './keptText'
import { setSharedTextsAside } from './lostSharedTexts'
import { findAccessNews, readNoteAccess, saveAccessNews } from './noteAccess'
import { createNoteTexts, type NoteTexts, type OpenNoteText } from './noteTexts'

const id = idFrom<NoteId>('0198c0de-0000-7000-8000-0000000000aa')
const MARTA = '0198c0de-0000-7000-8000-000000000002'
const me = { userId: TEST_USER }

let db: TestLibrary
let texts: NoteTexts
let note: OpenNoteText
let ending: AbortController
let isOnline: boolean
let networkChanges: Set<() => void>
let answers: { access(): object | Promise<object>; text(): object | Promise<object> }

beforeEach(async () => {
  db = await openTestLibrary()
  const words = { title: 'Shopping', body: 'Milk' }
  await addRows(db, shared_note_copies, [
    {
      id,
      owner_id: MARTA,
      title: words.title,
      content: words.body,
      access_revision: 1,
      ...rowTimes,
    },
  ])
  const state = base64OfBytes(initialNoteState(words))
  await addRows(db, note_doc_downloads, [{ id, note_id: id, state }])
  await share({ revision: 1, grants: ['a', 'b'] })
  isOnline = false
  answers = { ...ACCESS_ENDED }
  networkChanges = new Set()
  ending = new AbortController()
  texts = createNoteTexts({
    ...me,
    db,
    api: { baseUrl: 'http://server.test', getHeaders: async () => ({}), fetch: answer },
    network: {
      isOnline: () => isOnline,
      subscribe(listener) {
        networkChanges.add(listener)
        return () => networkChanges.delete(listener)
      },
    },
    signal: ending.signal,
    onError: (_context, error) => expect.soft(error).toBeUndefined(),
    onTextSent: () => {},
  })
  texts.start()
  note = texts.open(id)
  await expect.poll(() => note.doc).not.toBeNull()
})
afterEach(async () => {
  ending.abort()
  await texts.stop()
  await db.close()
})

const answer: typeof fetch = async (url) =>
  Response.json(await (String(url).endsWith('/access') ? answers.access() : answers.text()))

const ACCESS_ENDED = {
  access: () => ({ kind: 'denied' }),
  text: () => ({ kind: 'refused', code: 'access_revoked', message: 'Over.' }),
}

/** Stores a share as if it had just been downloaded. */
async function share({ revision, grants, role = 'editor' }: Share): Promise<void> {
  await unshare()
  await addRows(db, shared_note_access, [
    { id, note_id: id, owner_id: MARTA, role, access_revision: revision, grant_ids: grants },
  ])
}

type Share = { revision: number; grants: string[]; role?: string }

const unshare = () => runWrite(db, (ctx) => ctx.bulk(() => ctx.remove(shared_note_access, id)), [])

const saveNews = (isComplete = true) => runWrite(db, saveAccessNews, [{ isComplete }], me)

function type(words: string): void {
  const body = note.doc?.getText('body')
  body?.insert(body.length, words)
}

const readKeptTexts = async () => keptTextsOf(await readOnce(db, keptTextsRead(TEST_USER, id)))
const waiting = async () => (await db.getAll(Sql`SELECT 1 FROM note_text_updates`)).length
const state = async () => (await readNoteAccess(db, TEST_USER, id))?.state

test('a person can write on in the same document when another share replaces the access', async () => {
  const opened = note.doc
  type(' and oats')
  await note.flushLocal()
  type(', tea')
  await share({ revision: 2, grants: ['c'] })
  await saveNews()
  type(', soap')
  await note.flushLocal()
  expect(note.doc).toBe(opened)
  expect(note.doc?.getText('body').toString()).toBe('Milk and oats, tea, soap')
  expect(await readKeptTexts()).toEqual([])
})

test('unsent text becomes kept text when the note becomes read-only', async () => {
  type(' and oats')
  await note.flushLocal()
  await share({ revision: 2, grants: ['a'], role: 'reader' })
  await saveNews()
  expect(await readKeptTexts()).toMatchObject([
    { reason: 'read_only', title: 'Shopping', body: 'and oats' },
  ])
  const band = 'You can now only read this note.'
  await expect.poll(() => note.getSnapshot().status).toMatchObject({ editable: false, band })
})

test('text typed right before a page closed becomes kept text if the note is read-only by now', async () => {
  type(' and oats')
  const typingBackup = new Map(db.typingBackup.entries())
  await note.flushLocal()
  await db.execute(Sql`DELETE FROM note_text_updates`)
  await share({ revision: 2, grants: ['a'], role: 'reader' })
  await saveNews()
  const onError = (_: string, error: unknown) => expect.soft(error).toBeUndefined()
  await restoreTyping(db, { ...me, typingBackup, onError })
  expect(await readKeptTexts()).toMatchObject([{ reason: 'read_only', body: 'and oats' }])
  expect(await waiting()).toBe(0)
  await expect.poll(() => note.doc?.getText('body').toString()).toBe('Milk')
})

test('when the access ends, only the person’s own text remains', async () => {
  type(' and oats')
  await note.flushLocal()
  await unshare()
  // Until all rows are downloaded, a missing access row doesn't mean that the access has ended.
  await saveNews(false)
  expect(await state()).toBe('granted')
  await saveNews()
  await expect.poll(() => note.doc).toBeNull()
  for (const table of ['note_text_docs', 'note_doc_downloads', 'shared_note_copies']) {
    expect(await db.getAll(Sql`SELECT * FROM ${quoteIdent(table)}`), table).toEqual([])
  }
  const facts = JSON.stringify(await db.getAll(Sql`SELECT * FROM client_state`))
  expect(facts).toContain('and oats')
  expect(facts).not.toContain('Milk')

  // Only a newer revision restores the access.
  await share({ revision: 1, grants: ['a'] })
  await saveNews()
  expect(await state()).toBe('revoked')
  await share({ revision: 2, grants: ['a'] })
  await saveNews()
  expect(await state()).toBe('granted')
})

test('text that follows words by others is kept, although these words are removed first', async () => {
  type(' and oats')
  await note.flushLocal()
  const downloaded = documentOf([initialNoteState({ title: 'Shopping', body: 'Milk' })])
  downloaded.getText('body').insert(0, 'Tea, ')
  const document = documentOf([Y.encodeStateAsUpdate(downloaded)])
  const body = document.getText('body')
  body.insert('Tea'.length, ' with lemons')
  body.delete('Tea with lemon'.length, 1)
  body.insert('Tea with '.length, 'one ')
  const bytes = Y.encodeStateAsUpdate(document, Y.encodeStateVector(downloaded))
  const confirmed = () => initialNoteState({ title: 'Shopping', body: 'Milk' })
  const update = { noteId: id, id: newId(), bytes, confirmed }
  await runWrite(db, storeUpdate, [update], me)
  await unshare()
  await saveNews()
  expect((await readKeptTexts()).map((kept) => kept.body)).toEqual(['and oats\n\nwith one lemon'])
})

test('no letter is lost if the access ends while the person is typing', async () => {
  let shown = ''
  const typing = (async () => {
    for (const letter of ' oats, tea, soap and apples') {
      type(letter)
      shown = note.doc?.getText('body').toString() ?? shown
      await new Promise((resolve) => setTimeout(resolve, 15))
    }
  })()
  await expect.poll(waiting).toBeGreaterThan(0)
  await unshare()
  await saveNews()
  await typing
  await expect.poll(() => note.doc).toBeNull()
  const typed = shown.slice('Milk'.length).trim()
  await expect.poll(async () => (await readKeptTexts()).map(({ body }) => body)).toEqual([typed])
  expect(await db.getAll(Sql`SELECT * FROM note_text_docs`)).toEqual([])
})

test('text that follows missing text is kept, and the note opens again', async () => {
  for (const words of [' and', ' oats']) {
    type(words)
    await note.flushLocal()
  }
  await db.execute(Sql`DELETE FROM note_text_updates
    WHERE id <> (SELECT max(id) FROM note_text_updates)`)
  const server = initialNoteState({ title: 'Shopping', body: 'Milk' })
  const stateVector = base64OfBytes(Y.encodeStateVectorFromUpdate(server))
  const refusals = [{ kind: 'needs_earlier_updates' }, { kind: 'needs_earlier_updates' }]
  answers.access = () => mayWrite(true, 1)
  answers.text = () => refusals.pop() ?? { kind: 'ok', update: base64OfBytes(server), stateVector }
  isOnline = true
  await texts.flush?.()
  await expect.poll(() => note.doc?.getText('body').toString()).toBe('Milk')
  expect(await readKeptTexts()).toMatchObject([{ reason: 'server_restored', body: 'oats' }])
})

test('a note that a restored server has lost can be kept until its owner gives it back', async () => {
  await runWrite(db, setSharedTextsAside, [0], me)
  expect(await readKeptTexts()).toEqual([])
  await unshare()
  await saveNews()
  expect(await readKeptTexts()).toMatchObject([
    { reason: 'note_lost', title: 'Shopping', body: 'Milk' },
  ])
  expect(await countUnsent(db)).toMatchObject({ lostNotes: 1 })
  await share({ revision: 2, grants: ['a'] })
  expect(await readKeptTexts()).toEqual([])

  await unshare()
  await addRows(db, ended_shares, [{ id, kind: 'note', reason: 'stopped', ended_at: '2026' }])
  expect(await readKeptTexts()).toEqual([])
})

function mayWrite(editText: boolean, accessRevision: number) {
  const role = editText ? 'editor' : 'reader'
  const capabilities = { editText, manageMembers: false, invite: false, leave: true }
  const access = { noteId: id, ownerId: MARTA, role, accessRevision, grantIds: ['a'] }
  return { kind: 'ok', access: { ...access, capabilities: { ...capabilities, readSource: true } } }
}

test('a letter typed while the server refuses earlier text is kept together with that text', async () => {
  answers.access = () => mayWrite(true, 1)
  answers.text = () => {
    answers.access = () => {
      if (note.getSnapshot().status.editable) type('!')
      return mayWrite(false, 2)
    }
    return { kind: 'refused', code: 'read_only', message: 'You can only read this note.' }
  }
  isOnline = true
  type(' and oats')
  await expect.poll(() => note.getSnapshot().status.editable).toBe(false)
  await note.flushLocal()
  expect(await readKeptTexts()).toMatchObject([{ reason: 'read_only', body: 'and oats!' }])
})

test('a response that arrives after the access ended isn’t stored', async () => {
  const server = documentOf([initialNoteState({ title: 'Shopping', body: 'Milk' })])
  server.getText('body').insert(4, ', tea')
  const update = base64OfBytes(Y.encodeStateAsUpdate(server))
  const stateVector = base64OfBytes(Y.encodeStateVector(server))
  answers.access = () => mayWrite(true, 1)
  answers.text = async () => {
    await unshare()
    await saveNews()
    return { kind: 'ok', update, stateVector }
  }
  isOnline = true
  await texts.flush?.()
  await expect.poll(() => note.doc).toBeNull()
  expect(await db.getAll(Sql`SELECT * FROM note_text_docs`)).toEqual([])
})

test.each([
  ['a response', []],
  ['the whole note', [{ kind: 'needs_earlier_updates' }, { kind: 'needs_earlier_updates' }]],
])('%s that is being stored while the access ends leaves no text behind', async (_, refusals) => {
  const server = documentOf([initialNoteState({ title: 'Shopping', body: 'Milk' })])
  server.getText('body').insert(4, ', tea')
  const update = base64OfBytes(Y.encodeStateAsUpdate(server))
  const stateVector = base64OfBytes(Y.encodeStateVector(server))
  answers.access = () => mayWrite(true, 1)
  let ending: Promise<void> | undefined
  answers.text = () => {
    const refusal = refusals.pop()
    if (refusal) return refusal
    const endAccess = async (ctx: WriteContext) => {
      await new Promise((resolve) => setTimeout(resolve, 200))
      await ctx.bulk(() => ctx.remove(shared_note_access, id))
      await saveAccessNews(ctx, { isComplete: true })
    }
    ending = runWrite(db, endAccess, [], me)
    return { kind: 'ok', update, stateVector }
  }
  isOnline = true
  await texts.flush?.()
  await ending
  expect(await db.getAll(Sql`SELECT * FROM note_text_docs`)).toEqual([])
})

test('the text of a note whose rows were never downloaded is removed when the access has ended', async () => {
  note.close()
  await unshare()
  await db.execute(Sql`DELETE FROM note_text_docs`)
  const forget = async (ctx: WriteContext) =>
    ctx.bulk(async () => {
      await ctx.remove(shared_note_copies, id)
      await ctx.remove(note_doc_downloads, id)
    })
  await runWrite(db, forget, [])
  const update = initialNoteState({ title: 'Shopping', body: 'Milk' })
  const stateVector = base64OfBytes(Y.encodeStateVectorFromUpdate(update))
  answers = {
    access: () => mayWrite(true, 1),
    text: () => ({ kind: 'ok', update: base64OfBytes(update), stateVector }),
  }
  isOnline = true
  note = texts.open(id)
  const stored = () => db.getAll(Sql`SELECT 1 FROM note_text_docs`)
  await expect.poll(stored).toHaveLength(1)
  note.close()

  answers = { ...ACCESS_ENDED }
  for (const tell of networkChanges) tell()
  await expect.poll(stored).toEqual([])
})

test('an open note shows changes by others as soon as sync delivers the note’s new row', async () => {
  const server = documentOf([initialNoteState({ title: 'Shopping', body: 'Milk' })])
  answers.access = () => mayWrite(true, 1)
  answers.text = () => ({
    kind: 'ok',
    update: base64OfBytes(Y.encodeStateAsUpdate(server)),
    stateVector: base64OfBytes(Y.encodeStateVector(server)),
  })
  isOnline = true
  await texts.flush?.()
  server.getText('body').insert(4, ', tea')
  const row = { content: 'Milk, tea', updated_at: '2999-01-01T00:00:00.000000Z' }
  await runWrite(db, (ctx) => ctx.bulk(() => ctx.update(shared_note_copies, id, row)), [])
  await expect.poll(() => note.doc?.getText('body').toString()).toBe('Milk, tea')
})

test.each(['access', 'text'] as const)(
  'a late refusal of the %s request doesn’t end newer access',
  async (asked) => {
    type(' and oats')
    await note.flushLocal()
    answers.access = () => mayWrite(true, 1)
    answers.text = () => ({ kind: 'refused', code: 'busy', message: 'Not now.' })
    const late = ACCESS_ENDED[asked]()
    answers[asked] = async () => {
      answers.access = () => mayWrite(true, 3)
      await share({ revision: 3, grants: ['a'] })
      await expect.poll(async () => (await readNoteAccess(db, TEST_USER, id))?.revision).toBe(3)
      await new Promise((resolve) => setTimeout(resolve, 50))
      return late
    }
    isOnline = true
    await texts.flush?.().catch(() => {})
    expect(await state()).toBe('granted')
    expect(await readKeptTexts()).toEqual([])
  },
)

test('a letter typed just after a note became read-only doesn’t block later typing', async () => {
  const state = initialNoteState({ title: 'Shopping', body: 'Milk' })
  const stateVector = base64OfBytes(Y.encodeStateVectorFromUpdate(state))
  answers.text = () => ({ kind: 'ok', update: base64OfBytes(state), stateVector })
  answers.access = () => mayWrite(true, 1)
  isOnline = true
  await texts.flush?.()
  const isEditable = () => note.getSnapshot().status.editable
  const opened = note.doc?.getText('body')

  answers.access = () => mayWrite(false, 2)
  await share({ revision: 2, grants: ['a'], role: 'reader' })
  await expect.poll(isEditable).toBe(false)
  opened?.insert(opened.length, '?')
  await texts.flush?.()
  expect(await readKeptTexts()).toHaveLength(1)

  answers.access = () => mayWrite(true, 3)
  await share({ revision: 3, grants: ['a'] })
  await expect.poll(isEditable).toBe(true)
  isOnline = false
  type(' and oats')
  await note.flushLocal()
  note.close()
  note = texts.open(id)
  await expect.poll(() => note.doc?.getText('body').toString()).toBe('Milk and oats')
})

test('keeps text typed in a note that was opened just as the access ended', async () => {
  note.close()
  await unshare()
  await runWrite(db, (ctx) => ctx.bulk(() => ctx.remove(shared_note_copies, id)), [])
  note = texts.open(id)
  await expect.poll(() => note.doc).not.toBeNull()
  expect(note.getSnapshot().status.editable).toBe(false)
  // The editor may not know yet that the note is read-only.
  type(' and oats')
  await note.flushLocal()
  isOnline = true
  for (const tell of networkChanges) tell()
  await expect.poll(readKeptTexts).toMatchObject([{ body: 'and oats' }])
  expect(await waiting()).toBe(0)
  await expect.poll(() => note.doc).toBeNull()
})

test('text that arrives from the editor after the access ended is added to the kept text', async () => {
  const opened = note.doc?.getText('body')
  type(' and oats')
  await note.flushLocal()
  await unshare()
  await saveNews()
  await expect.poll(() => note.doc).toBeNull()
  opened?.insert(opened.length, ', tea')
  await note.flushLocal()
  expect((await readKeptTexts()).map(({ body }) => body)).toEqual(['and oats, tea'])
})

test('a missing access row doesn’t end access that a newer response has confirmed', async () => {
  type('!')
  await note.flushLocal()
  const access = await readNoteAccess(db, TEST_USER, id)
  const newer = JSON.stringify({ ...access, revision: 5, rowRevision: 1 })
  await db.execute(Sql`UPDATE client_state SET value = ? WHERE name GLOB 'note-text-access:*'`, [
    newer,
  ])
  await unshare()
  expect(await findAccessNews(db, { ...me, isComplete: true })).toEqual([])
})

test('kept text can become a note or be discarded, and an unreadable record doesn’t hide the others', async () => {
  type(' and oats')
  await note.flushLocal()
  isOnline = true
  for (const notify of networkChanges) notify()
  await expect.poll(readKeptTexts).toHaveLength(1)
  const broken = `note-text-recovery:${TEST_USER}:${id}:0`
  await db.execute(Sql`INSERT INTO client_state (name, value) VALUES (?, ?)`, [
    broken,
    '{"body": "te',
  ])
  const [unreadable, readable] = await readKeptTexts()
  expect(unreadable).toMatchObject({ noteId: id, reason: null, body: '{"body": "te' })
  if (!unreadable || !readable) throw new Error('There should be two kept texts.')
  await runWrite(db, discardKeptText, [unreadable], me)
  await runWrite(db, keepTextAsOwnNote, [readable], me)
  expect(await readKeptTexts()).toEqual([])
  expect(await db.getAll(Sql`SELECT title, content FROM items`)).toEqual([
    { title: 'Shopping', content: 'and oats' },
  ])
})
