import { countUnsent } from '@fendles/client/library/unsentWork'
import { changeNoteText, saveNoteTitle } from '@fendles/client/writes/note-document/changeNoteText'
import { deleteNotes, restoreNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { accountRows } from '../storage/accountRows'
import { openTestDevice, type TestDevice } from '../testDevice'
import { startTestServer, type TestPerson, type TestServer } from '../testServer'
import { downloadDocument } from './testListsApart'

let server: TestServer
let anna: TestPerson
let phone: TestDevice
let tablet: TestDevice
let phoneName: string
let tabletName: string
let devices = 0

beforeEach(async () => {
  server = await startTestServer()
  anna = await server.person('anna')
  devices++
  phoneName = `phone-${devices}`
  tabletName = `tablet-${devices}`
  phone = await openTestDevice(server, anna, phoneName)
  tablet = await openTestDevice(server, anna, tabletName)
})
afterEach(async () => {
  await phone.close()
  await tablet.close()
  await server.stop()
})

type NoteText = ReturnType<TestDevice['openNoteText']>

const textOf = (noteText: NoteText) => noteText.doc?.getText('body').toString()

function write(noteText: NoteText, offset: number, text: string) {
  noteText.doc?.getText('body').insert(offset, text)
}

const contentOn = async ({ db }: TestDevice, id: string) =>
  (await db.get<{ content: string }>(Sql`SELECT content FROM items WHERE id = ?`, [id]))?.content

const unsentOn = async ({ db }: TestDevice) =>
  (await db.get<{ n: number }>(Sql`SELECT count(*) AS n FROM note_text_updates`))?.n ?? 0

test('keeps all words when two devices type in one note', async () => {
  phone.connect()
  tablet.connect()
  const { id } = await phone.write(makeNote, { content: 'Milk' })
  await expect.poll(() => contentOn(tablet, id)).toBe('Milk')
  const phoneText = phone.openNoteText(id)
  const tabletText = tablet.openNoteText(id)
  await expect.poll(() => [textOf(phoneText), textOf(tabletText)]).toEqual(['Milk', 'Milk'])
  // Each device sees the other even if nobody types.
  await expect.poll(() => tabletText.awareness?.getStates().size, { timeout: 10_000 }).toBe(2)
  write(phoneText, 0, 'Oat ')
  write(tabletText, 4, ' and tea')
  const both = 'Oat Milk and tea'
  await expect.poll(() => [textOf(phoneText), textOf(tabletText)]).toEqual([both, both])
  await expect.poll(() => contentOn(phone, id)).toBe(both)
  await expect.poll(() => contentOn(tablet, id)).toBe(both)
  await expect.poll(() => unsentOn(phone)).toBe(0)
  expect(phoneText.getSnapshot()).toMatchObject({ phase: 'ready', status: { editable: true } })

  phoneText.awareness?.setLocalState({ place: 3 })
  const cursors = () => [...(tabletText.awareness?.getStates().values() ?? [])]
  const phoneCursor = expect.objectContaining({ place: 3 })
  await expect.poll(cursors).toContainEqual(phoneCursor)
  // Without the sync stream, the tablet can only learn of new text through the WebSocket for live editing.
  await tablet.db.powersync.disconnect()
  write(phoneText, 0, 'Much ')
  await expect.poll(() => textOf(tabletText)).toBe(`Much ${both}`)
  phoneText.close()
  await expect.poll(cursors).not.toContainEqual(phoneCursor)
})

/** Stops a device as if the system had killed the app: nothing more is written to its database. */
async function kill(device: TestDevice): Promise<void> {
  await device.db.close()
  await device.disconnect()
}

const textsOn = ({ db }: TestDevice, id: string) =>
  db.get(Sql`SELECT title, content FROM items WHERE id = ?`, [id])

test.each([
  { onPhone: 'Summer trip', onTablet: 'Summer trip', title: 'Summer trip' },
  { onPhone: 'Groceries', onTablet: 'Errands', title: 'Errands' },
  { onPhone: 'Groceries', onTablet: 'Errands', isPhoneLater: true, title: 'Groceries' },
  {
    before: 'Trip to sea',
    onPhone: 'Trip to the sea',
    onTablet: 'Our trip to sea',
    title: 'Our trip to the sea',
  },
  // A title by a language model is replaced, not merged.
  { onPhone: 'Plan', by: 'llm', onTablet: 'Errands at the plant', title: 'Errands at the plant' },
  // The tablet downloads the phone's title before it sends its own.
  { onPhone: 'Packing', onTablet: 'Errands', isDownloaded: true, title: 'Errands' },
])(
  'ends with the title “$title” after “$onPhone” and “$onTablet” were written offline',
  async (titles) => {
    const { before = null, onPhone, onTablet, title, by = 'user' } = titles
    const { isDownloaded = false, isPhoneLater = false } = titles
    const rows = accountRows(server.context.db, anna.userId)
    const { id } = await phone.write(makeNote, { title: before, content: 'Milk' })
    for (const device of [phone, tablet]) device.connect()
    await expect.poll(() => contentOn(tablet, id)).toBe('Milk')
    for (const device of [phone, tablet]) {
      const noteText = device.openNoteText(id)
      await expect.poll(() => textOf(noteText)).toBe('Milk')
      await device.disconnect()
    }
    await phone.write(saveNoteTitle, { noteId: id, title: onPhone })
    await tablet.write(saveNoteTitle, { noteId: id, title: onTablet })
    // Makes the titles count as finished. Titles that are still being typed are merged differently.
    const setDay = ({ db }: TestDevice, day: number) =>
      db.execute(Sql`UPDATE note_text_updates SET created_at = ?`, [
        `2026-01-0${day}T00:00:00.000000Z`,
      ])
    await setDay(phone, isPhoneLater ? 3 : 1)
    await setDay(tablet, 2)
    // Text that is written after a title doesn't make the title newer.
    await tablet.write(changeNoteText, { noteId: id, content: 'Milk and tea' })
    phone.connect()
    await expect.poll(() => rows.find(notes, id)?.title).toBe(onPhone)
    rows.update(notes, id, { title_source: by })
    if (isDownloaded) await downloadDocument(server, tablet, id)
    tablet.connect()
    const both = async () => [await textsOn(phone, id), await textsOn(tablet, id)]
    const texts = { title, content: 'Milk and tea' }
    await expect.poll(both).toEqual([texts, texts])
  },
)

test('restores a deleted note when new text arrives, unless the device that wrote the text also deleted the note', async () => {
  const rows = accountRows(server.context.db, anna.userId)
  const [deletedOnPhone, deletedOnTablet, deletedOnBoth] = [newId(), newId(), newId()]
  for (const id of [deletedOnPhone, deletedOnTablet, deletedOnBoth])
    await phone.write(makeNote, { id, content: 'Milk' })
  const part = { id: newId(), parentNoteId: deletedOnTablet }
  await phone.write(makeNote, { ...part, content: 'Milk' })
  for (const device of [phone, tablet]) device.connect()
  for (const id of [deletedOnPhone, deletedOnTablet, deletedOnBoth, part.id]) {
    await expect.poll(() => contentOn(tablet, id)).toBe('Milk')
    const noteText = tablet.openNoteText(id)
    await expect.poll(() => textOf(noteText)).toBe('Milk')
  }
  await tablet.disconnect()
  for (const id of [deletedOnPhone, deletedOnTablet, deletedOnBoth, part.id]) {
    await tablet.write(changeNoteText, { noteId: id, content: 'Milk and tea' })
  }
  await tablet.write(deleteNotes, [deletedOnTablet])
  await phone.write(deleteNotes, [deletedOnPhone, deletedOnBoth])
  await tablet.write(deleteNotes, [deletedOnBoth])
  await expect.poll(() => rows.find(notes, deletedOnBoth)?.deleted_at).not.toBeNull()

  tablet.connect()
  const all = async () => [
    await liveContentOn(phone, deletedOnPhone),
    await liveContentOn(tablet, deletedOnPhone),
  ]
  const back = `Milk and tea\n\n> This note was deleted on one device while another one wrote in it, so it came back.`
  await expect.poll(all).toEqual([back, back])
  await expect.poll(() => rows.find(notes, deletedOnTablet)?.deleted_at).not.toBeNull()
  await expect.poll(() => countUnsent(tablet.db)).toMatchObject({ total: 0 })
  expect([
    rows.find(notes, deletedOnBoth)?.deleted_at,
    await liveContentOn(tablet, deletedOnBoth),
  ]).toEqual([expect.any(String), undefined])

  // The deletions also sent the text, so the tablet isn't needed to restore it.
  await tablet.disconnect()
  await expect.poll(() => liveContentOn(phone, deletedOnTablet)).toBeUndefined()
  await phone.write(restoreNotes, [deletedOnTablet, deletedOnBoth])
  const restored = [deletedOnTablet, part.id, deletedOnBoth]
  await expect
    .poll(() => Promise.all(restored.map((id) => liveContentOn(phone, id))))
    .toEqual(restored.map(() => 'Milk and tea'))
})

const liveContentOn = async ({ db }: TestDevice, id: string) => {
  const sql = Sql`SELECT content FROM items WHERE id = ? AND deleted_at IS NULL`
  return (await db.get<{ content: string }>(sql, [id]))?.content
}

function numbersFrom(seed: number) {
  let state = seed
  return (below: number) => {
    state = (state * 48_271) % 2_147_483_647
    return state % below
  }
}

test('neither loses nor doubles words when apps are killed and the server restarts', async () => {
  const pick = numbersFrom(7)
  const { id } = await phone.write(makeNote, { content: 'Start' })
  phone.connect()
  tablet.connect()
  await expect.poll(() => contentOn(tablet, id)).toBe('Start')

  let count = 0
  const remainingWords = new Set<string>()
  for (let round = 0; round < 12; round++) {
    const isPhone = pick(2) === 0
    const noteText = (isPhone ? phone : tablet).openNoteText(id)
    await expect.poll(() => textOf(noteText)).toContain('Start')
    for (let press = 0; press < 8; press++) {
      const word = `<${count++}>`
      const ends = [...(textOf(noteText) ?? '').matchAll(/>/g)].map(({ index }) => index + 1)
      write(noteText, [0, ...ends][pick(ends.length + 1)] ?? 0, word)
      remainingWords.add(word)
      if (pick(3) === 0) await new Promise((resolve) => setTimeout(resolve, pick(150)))
    }
    const [oldest = ''] = remainingWords
    const oldestAt = textOf(noteText)?.indexOf(oldest) ?? -1
    if (pick(2) === 0 && oldestAt >= 0) {
      noteText.doc?.getText('body').delete(oldestAt, oldest.length)
      remainingWords.delete(oldest)
    }
    await noteText.flushLocal()
    if (round % 3 !== 1) noteText.close()
    else if (isPhone) {
      await kill(phone)
      phone = await openTestDevice(server, anna, phoneName)
      phone.connect()
    } else {
      await kill(tablet)
      tablet = await openTestDevice(server, anna, tabletName)
      tablet.connect()
    }
    if (round % 4 === 2) await server.restart()
  }

  const texts = async () => [
    await contentOn(phone, id),
    await contentOn(tablet, id),
    accountRows(server.context.db, anna.userId).find(notes, id)?.content,
  ]
  await expect.poll(async () => [await unsentOn(phone), await unsentOn(tablet)]).toEqual([0, 0])
  // The rows are updated a little later than the text.
  const all = [...remainingWords].toSorted()
  const wordsThere = async () => (await texts()).map((text) => text?.match(/<\d+>/g)?.toSorted())
  await expect.poll(wordsThere).toEqual([all, all, all])
  expect(new Set(await texts()).size).toBe(1)
})
