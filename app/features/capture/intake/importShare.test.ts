import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import type { IncomingShare } from '@fendles/app/base/platform/share-sheet/incomingSharePort'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { textsOf } from '@fendles/client/writes/note-document/storedDocument'
import { deleteNotes } from '@fendles/client/writes/notes/deleteNotes'
import { type DraftFile, readUnfinishedNote } from '@fendles/client/writes/notes/unfinishedNote'
import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openCaptureDraft } from '../saving/captureDraft'
import { importShare } from './importShare'

vi.mock('@fendles/app/base/platform/files/fileBeginning', () => ({
  readBeginning: async (address: string, length: number) =>
    new Uint8Array((await readFile(fileURLToPath(address))).subarray(0, length)),
}))

vi.mock('@fendles/app/base/frame/appMessage')
vi.mock('@fendles/app/base/frame/navigation/openPage', () => ({ openPage: vi.fn() }))
vi.mock('@fendles/app/base/platform/network', () => ({ network: { isOnline: () => true } }))
vi.mock('@fendles/app/base/frame/appLog')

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

const PANCAKES: IncomingShare = {
  title: 'Pancakes',
  text: '',
  url: 'https://food.test/pancakes',
  files: [],
}
const savedNotes = () => client.db.getAll(Sql`SELECT title, content FROM items ORDER BY created_at`)
const openDraft = async () => (await openCaptureDraft(client)).draft
const save = async () => (await openCaptureDraft(client)).save({ finishTyping: async () => {} })

async function file(name: string, mime: string, bytes: string | Uint8Array) {
  const path = join(folder, name)
  await writeFile(path, bytes)
  const address = pathToFileURL(path).href
  const unmeasured = { byteSize: null, width: null, height: null, durationMs: null }
  return { address, name, mime, ...unmeasured }
}

test('creates a second note from the same share only if the first was deleted', async () => {
  const [first, second] = await Promise.all([
    importShare(client, PANCAKES),
    importShare(client, PANCAKES),
  ])
  expect([first.savedAs, second.savedAs]).toEqual([null, null])
  expect(textsOf((await openDraft()).doc)).toEqual({
    title: 'Pancakes',
    body: 'https://food.test/pancakes',
  })
  expect(await savedNotes()).toEqual([])

  const noteId = await save()
  expect(await importShare(client, PANCAKES)).toEqual({ savedAs: noteId, refusal: null })
  expect(await readUnfinishedNote(client.db)).toBeNull()

  await client.write(deleteNotes, [noteId])
  expect(await importShare(client, PANCAKES)).toEqual({ savedAs: null, refusal: null })
  expect(await readUnfinishedNote(client.db)).toMatchObject({ title: 'Pancakes' })
})

test('saves the unfinished note before adding shared content', async () => {
  const draft = await openDraft()
  draft.doc.getText('body').insert(0, 'Call Ana')
  await importShare(client, PANCAKES)
  expect(await savedNotes()).toMatchObject([{ content: 'Call Ana' }])
  expect(await readUnfinishedNote(client.db)).toMatchObject({ title: 'Pancakes' })
})

const ANA: DraftFile = {
  id: newId(),
  kind: 'image',
  mime: 'image/png',
  name: 'ana.png',
  byteSize: 3,
  width: null,
  height: null,
  durationSec: null,
  inline: false,
}

test('doesn’t mix a share with a note that was started while the shared video was being copied', async () => {
  const { copyIn } = client.files
  vi.spyOn(client.files, 'copyIn').mockImplementationOnce(async (...given) => {
    const draft = await openDraft()
    draft.doc.getText('body').insert(0, 'Call Ana')
    draft.setFiles([ANA])
    return copyIn(...given)
  })
  await importShare(client, { ...PANCAKES, files: [await file('film.mp4', 'video/mp4', 'film')] })
  expect(await savedNotes()).toMatchObject([{ content: 'Call Ana' }])
  expect(await client.db.getAll(Sql`SELECT filename FROM files_to_send`)).toEqual([
    { filename: 'ana.png' },
  ])
  expect((await openDraft()).getFiles()).toMatchObject([{ name: 'film.mp4' }])
})

test('treats a different picture with the same name as a new share', async () => {
  const sharePicture = async (pixels: string) => {
    const files = [await file('image.png', 'image/png', pixels)]
    return importShare(client, { title: '', text: '', url: '', files })
  }
  await sharePicture('a dog')
  const dog = await save()
  expect(await sharePicture('a cat')).toEqual({ savedAs: null, refusal: null })
  expect((await openDraft()).getFiles()).toHaveLength(1)
  expect(await sharePicture('a dog')).toEqual({ savedAs: dog, refusal: null })
})

test('cuts off text that is too long for a note, and tells the person', async () => {
  const { refusal } = await importShare(client, { ...PANCAKES, text: '字'.repeat(1_400_000) })
  expect(refusal).toBe('Couldn’t keep all of that text · the note has its beginning')
  const { body } = textsOf((await openDraft()).doc)
  expect(body).toBe('字'.repeat(1_333_333))
})

test('describes shared files that come without text', async () => {
  const photo = await file('photo.jpg', 'image/jpeg', 'pixels')
  const shared = async (name: string | null) => {
    await importShare(client, { title: '', text: '', url: '', files: [{ ...photo, name }] })
    return textsOf((await openDraft()).doc).body
  }
  expect(await shared('photo.jpg')).toBe('Shared file: photo.jpg')
  expect(await shared('Мои\u0306.jpg')).toBe('Shared file: Мой.jpg')
  expect(await shared(null)).toBe('Shared 1 image')
})

test('keeps shared text files whole, and adds the beginning of their text to the note', async () => {
  const files = [
    await file('list.txt', 'text/plain', ' oats\r\n---\r\nbutter\u00admilk\r\n'),
    await file('long.txt', 'text/plain', `a${'é'.repeat(1_000_000)}`),
    // Not text, despite its name and type.
    await file('sound.txt', 'text/plain', new Uint8Array([72, 0, 105])),
    await file('photo.jpg', 'image/jpeg', 'pixels'),
    await file('empty.pdf', 'application/pdf', ''),
  ]
  const { refusal } = await importShare(client, { title: '', text: 'For you', url: '', files })
  expect(refusal).toBe('Couldn’t attach empty.pdf · it’s empty')

  const draft = await openDraft()
  const { body } = textsOf(draft.doc)
  expect(body).toMatch(/^For you\n\nlist\.txt:\noats\n\n---\nbuttermilk\n\nlong\.txt:\naé+$/)
  expect(body.length).toBeLessThan(20_000)
  const kept = draft.getFiles().map(({ name, byteSize }) => [name, byteSize])
  expect(kept).toEqual([
    ['list.txt', 26],
    ['long.txt', 2_000_001],
    ['sound.txt', 3],
    ['photo.jpg', 6],
  ])
})
