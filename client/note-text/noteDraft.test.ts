import { copyFile, mkdir, mkdtemp, rm, stat, truncate } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { idFrom, newId, type ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestLibrary, TEST_USER } from '../database/testLibrary'
import type { LibraryClient } from '../library/libraryClient'
import { openTestClient } from '../library/testClient'
import { databaseFileName } from '../schema/libraryFile'
import { createFendle } from '../writes/fendles/createFendle'
import { deleteFendle } from '../writes/fendles/deleteFendle'
import { textsOf } from '../writes/note-document/storedDocument'
import { saveCapture } from '../writes/notes/saveCapture'
import { beginRecording } from '../writes/recordings/recordingDrafts'
import { runWrite } from '../writes/runWrite'
import { deleteSavedThing } from '../writes/things/deleteSavedThing'
import { savePlace } from '../writes/things/places'
import type { WritableLibrary } from '../writes/writableLibrary'
import { type LibraryWithDraft, type NoteDraft, openNoteDraft } from './noteDraft'

const FILE = databaseFileName(TEST_USER)

let folder: string
let client: LibraryClient

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'fendles-test-'))
  client = await openTestClient({ folder })
})
afterEach(async () => {
  await client.close()
  await rm(folder, { recursive: true })
})

function type(draft: NoteDraft, words: string, name: 'title' | 'body' = 'body'): void {
  const text = draft.doc.getText(name)
  text.insert(text.length, words)
}

const onTasksFailed = vi.fn()
const save = ({ noteId }: NoteDraft, library: WritableLibrary = client) =>
  library.write(saveCapture, { noteId, onTasksFailed })
const savedNotes = (library = client) =>
  library.db.getAll(Sql`SELECT id, title, content FROM items`)
const logSize = async () => (await stat(join(folder, `${FILE}-wal`))).size

/** Opens the library as if the app had been killed after writing this many bytes of the write-ahead log. */
async function afterKill(logBytes: number): Promise<LibraryClient> {
  const copy = join(folder, `killed-${logBytes}`)
  await mkdir(copy)
  for (const suffix of ['', '-wal'])
    await copyFile(join(folder, FILE + suffix), join(copy, FILE + suffix))
  await truncate(join(copy, `${FILE}-wal`), logBytes)
  return openTestClient({ folder: copy })
}

test('typing is saved automatically and still there after the app is killed', async () => {
  const draft = await openNoteDraft(client)
  const storedDrafts = () =>
    client.db.getAll(
      Sql`SELECT value ->> '$.body' AS body FROM client_state WHERE name LIKE 'phone-new-note:%'`,
    )
  for (const letter of 'Soup') {
    type(draft, letter)
    await expect.poll(storedDrafts).toEqual([{ body: draft.doc.getText('body').toString() }])
  }
  const killed = await afterKill(await logSize())
  const reopened = await openNoteDraft(killed)
  expect(reopened.noteId).toBe(draft.noteId)
  expect(textsOf(reopened.doc)).toEqual({ title: '', body: 'Soup' })
  expect(await killed.signOut()).toMatchObject({ unsent: { unfinishedNotes: 1, total: 1 } })
  await killed.close()
})

test('if the app is killed while saving, there is either the draft or the note, never both', async () => {
  // Use only a database, because a whole client would also write other changes to the log.
  await client.close()
  const db = await openTestLibrary({ folder })
  const library: LibraryWithDraft = {
    phase: 'ready',
    db,
    write: (write, ...args) => runWrite(db, write, args, { userId: TEST_USER }),
    saveBeforeClosing: () => () => {},
    onError: () => {},
  }
  const draft = await openNoteDraft(library)
  type(draft, 'Shop', 'title')
  type(draft, 'Milk\n'.repeat(2000))
  await draft.flushLocal()
  const before = await logSize()
  await save(draft, library)
  const writtenBytes = (await logSize()) - before

  const note = { id: draft.noteId, title: 'Shop', content: 'Milk\n'.repeat(2000) }
  for (const fraction of [0, 0.5, 0.99, 1]) {
    const killed = await afterKill(before + Math.round(writtenBytes * fraction))
    const isSaved = fraction === 1
    expect(await savedNotes(killed), `${fraction}`).toEqual(isSaved ? [note] : [])
    const next = await openNoteDraft(killed)
    expect(next.noteId === draft.noteId).toBe(!isSaved)
    await save(draft, killed)
    expect(await savedNotes(killed)).toEqual([note])
    await killed.close()
  }
  await db.close()
})

test.each([
  ['a title without text', 'Shop', '', { title: 'Shop', content: ' ' }],
  ['text without a title', '', 'Milk', { title: null, content: 'Milk' }],
])('%s makes a note', async (_, title, body, note) => {
  const draft = await openNoteDraft(client)
  type(draft, title, 'title')
  type(draft, body)
  await draft.flushLocal()
  await save(draft)
  expect(await savedNotes()).toEqual([{ id: draft.noteId, ...note }])
})

test('the lines of a checklist become tasks immediately', async () => {
  const draft = await openNoteDraft(client)
  type(draft, 'Shop', 'title')
  type(draft, '[ ] Milk\n[x] Bread')
  await draft.flushLocal()
  await save(draft)
  const tasks = Sql`SELECT name, state FROM entities ORDER BY name`
  expect(await client.db.getAll(tasks)).toMatchObject([
    { name: 'Bread', state: 'done' },
    { name: 'Milk' },
    { name: 'Shop' },
  ])
})

test('a note is saved even if its tasks can’t be', async () => {
  const draft = await openNoteDraft(client)
  type(draft, '[ ] Milk')
  await draft.flushLocal()
  const full = Sql`CREATE TRIGGER full BEFORE INSERT ON entities BEGIN SELECT RAISE(ABORT, 'full'); END`
  await client.db.writeTransaction((tx) => tx.execute(full))
  await save(draft)
  expect(onTasksFailed).toHaveBeenCalledOnce()
  expect(await savedNotes()).toHaveLength(1)
  expect((await openNoteDraft(client)).noteId).not.toBe(draft.noteId)
})

test('typing that arrives after saving is added to the note', async () => {
  const draft = await openNoteDraft(client)
  type(draft, 'Sou')
  await draft.flushLocal()
  await save(draft)
  type(draft, 'p')
  type(draft, 'Food', 'title')
  await draft.flushLocal()
  expect(await savedNotes()).toEqual([{ id: draft.noteId, title: 'Food', content: 'Soup' }])
  expect((await openNoteDraft(client)).noteId).not.toBe(draft.noteId)
})

test('files are added to the note, even after saving', async () => {
  const file = { kind: 'image', mime: 'image/png', name: null, byteSize: 9 } as const
  const sizes = { width: null, height: null, durationSec: null, inline: false }
  const [first, second, late] = ['first', 'second', 'late'].map((id) => ({ id, ...file, ...sizes }))
  if (!first || !second || !late) throw new Error('Unreachable.')
  const draft = await openNoteDraft(client)
  draft.setFiles([first, second])
  await draft.flushLocal()
  expect((await openNoteDraft(client)).getFiles()).toEqual([first, second])

  draft.setFiles([second])
  await draft.flushLocal()
  await save(draft)
  draft.setFiles([second, late])
  await draft.flushLocal()
  const { noteId } = draft
  const files = await client.db.getAll(Sql`SELECT id, item_id FROM files_to_send ORDER BY id`)
  expect(files).toEqual([
    { id: 'late', item_id: noteId },
    { id: 'second', item_id: noteId },
  ])
})

test.each([
  ['discarded', (draft: NoteDraft) => draft.discard()],
  ['emptied', async ({ doc }: NoteDraft) => doc.getText('body').delete(0, 4)],
])('signing out asks nothing about a new note that was %s', async (_, end) => {
  const draft = await openNoteDraft(client)
  type(draft, 'Soup')
  await draft.flushLocal()
  await end(draft)
  type(draft, ' ')
  await draft.flushLocal()
  await expect(save(draft)).rejects.toThrow('Write something')
  expect(await client.signOut()).toEqual({ result: 'signed_out' })
})

test('a note started from a thing is linked to it, unless the thing was deleted', async () => {
  const [place, gone] = [await client.write(savePlace, PLACE), await client.write(savePlace, PLACE)]
  const draft = await openNoteDraft(client)
  draft.choose({ thingIds: [idFrom(place), idFrom(gone)] })
  type(draft, 'Soup')
  await draft.flushLocal()
  await client.write(deleteSavedThing, idFrom<ThingId>(gone))
  const reopened = await openNoteDraft(client)
  await save(reopened)
  const links = Sql`SELECT item_id, entity_id, created_by FROM item_entities WHERE deleted_at IS NULL`
  const link = { item_id: draft.noteId, entity_id: place, created_by: 'user' }
  expect(await client.db.getAll(links)).toEqual([link])
})

const PLACE = { name: 'Café Nord' }

test('a recording is kept with the draft and saved with the note', async () => {
  const draft = await openNoteDraft(client)
  const record = async () => {
    const recordingId = newId()
    const recordedAt = '2026-03-01T10:00:00.000Z'
    await client.write(beginRecording, { recordingId, noteId: draft.noteId, recordedAt })
    const sound = { byteSize: 32_044, durationMs: 1000, peaks: [0.5] }
    const heard = { liveWords: 'none', liveWordsEndMs: null } as const
    draft.setRecordings([...draft.getRecordings(), { recordingId, recordedAt, ...sound, ...heard }])
    await draft.flushLocal()
    return recordingId
  }
  const unsaved = () =>
    client.db.getAll(Sql`SELECT name FROM client_state WHERE name GLOB 'recording-draft:*'`)

  const first = await record()
  // A recording that is still stored as unsaved would become a note of its own at the next start.
  expect(await unsaved()).toEqual([])
  expect((await openNoteDraft(client)).getRecordings()).toMatchObject([{ recordingId: first }])

  await save(draft)
  const late = await record()
  expect(await unsaved()).toEqual([])
  const sounds = await client.db.getAll(
    Sql`SELECT r.id FROM recordings r JOIN files_to_send f ON f.id = r.id WHERE r.item_id = ?`,
    [draft.noteId],
  )
  expect(sounds.map(({ id }) => id).toSorted()).toEqual([first, late].toSorted())
})

test('a saved draft is on the chosen fendles, except deleted ones', async () => {
  const [kept, gone] = [
    await client.write(createFendle, { name: 'Kitchen', parentId: null }),
    await client.write(createFendle, { name: 'Choir', parentId: null }),
  ]
  const draft = await openNoteDraft(client)
  type(draft, 'Soup')
  draft.choose({ fendleIds: [kept, gone] })
  draft.choose({ isTask: true })
  await draft.flushLocal()
  const reopened = await openNoteDraft(client)
  expect(reopened.getChoice()).toMatchObject({ fendleIds: [kept, gone], isTask: true })

  await client.write(deleteFendle, gone)
  await save(reopened)
  expect(await client.db.getAll(Sql`SELECT category_id AS id FROM item_categories`)).toEqual([
    { id: kept },
  ])
})

test('typing that arrives after discarding doesn’t create a draft', async () => {
  const draft = await openNoteDraft(client)
  type(draft, 'Sou')
  await draft.discard()
  type(draft, 'p')
  await draft.flushLocal()
  expect(textsOf((await openNoteDraft(client)).doc).body).toBe('')
})

test('shows a warning while a draft can’t be saved', async () => {
  const onError = vi.spyOn(client, 'onError')
  const draft = await openNoteDraft(client)
  await client.signOut()
  type(draft, 'Soup')
  await expect(draft.flushLocal()).rejects.toThrow('could not be saved')
  await expect.poll(() => draft.getSnapshot().status.badge).toBe('cannot_save')
  const cause = new Error('Sign in before saving changes to this library.')
  expect(onError.mock.calls).toEqual([['saving the unfinished note', cause]])
  await client.signIn()
  await draft.flushLocal()
  await expect.poll(() => draft.getSnapshot().status.badge).toBeNull()
  expect(textsOf((await openNoteDraft(client)).doc).body).toBe('Soup')
})

test('a draft that can’t be discarded stays open', async () => {
  const draft = await openNoteDraft(client)
  type(draft, 'Sou')
  await draft.flushLocal()
  const asked = await client.signOut()
  await client.signOut({ discard: 'approval' in asked ? asked.approval : undefined })
  await expect(draft.discard()).rejects.toThrow('could not be saved')
  await client.signIn()
  type(draft, 'p')
  await draft.flushLocal()
  expect(textsOf((await openNoteDraft(client)).doc).body).toBe('Soup')
})

test('a draft can be opened by the previous app version, which requires a repeat', async () => {
  const draft = await openNoteDraft(client)
  type(draft, 'Call Ana')
  await draft.flushLocal()
  const sql = Sql`SELECT value ->> '$.choice' AS choice FROM client_state WHERE name GLOB 'phone-new-note:*'`
  const stored = await client.db.get<{ choice: string }>(sql)
  expect(JSON.parse(stored?.choice ?? '')).toMatchObject({ repeat: null })
  expect((await openNoteDraft(client)).getChoice().repeat).toBeUndefined()
  draft.choose({ repeat: null })
  await draft.flushLocal()
  expect((await openNoteDraft(client)).getChoice().repeat).toBeNull()
})

test('an unreadable draft of another app version is kept, and a new one can be started', async () => {
  const sql = Sql`INSERT INTO client_state (name, value) VALUES ('phone-new-note:ordinary', '{"version":2}')`
  await client.db.writeTransaction((tx) => tx.execute(sql))
  await expect(openNoteDraft(client)).rejects.toThrow('Its saved copy has been kept.')
  const draft = await openNoteDraft(client)
  type(draft, 'Soup')
  await draft.flushLocal()
  expect(await client.signOut()).toMatchObject({ unsent: { unfinishedNotes: 2 } })
})
