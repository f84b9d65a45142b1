import { copyFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { keptTextsOf, keptTextsRead } from '@fendles/client/note-text/keptText'
import { readOnce } from '@fendles/client/reads/makeRead'
import { noteCountRead } from '@fendles/client/reads/notes/noteLists'
import { endedShareRead, unseenEndedSharesRead } from '@fendles/client/reads/sharing/endedShares'
import { leftFendlesOfNoteRead } from '@fendles/client/reads/sharing/noteFendles'
import { sharedFilesOf, sharedFilesRead } from '@fendles/client/reads/sharing/sharedFiles'
import { whoseNoteOf, whoseNoteRead } from '@fendles/client/reads/sharing/whoseNote'
import { noteAccessName } from '@fendles/client/schema/noteAccessName'
import { decideFendleSuggestion } from '@fendles/client/writes/fendles/decideFendleSuggestion'
import { moveFendle } from '@fendles/client/writes/fendles/moveFendle'
import { addFile } from '@fendles/client/writes/files/addFile'
import { changeNoteText } from '@fendles/client/writes/note-document/changeNoteText'
import { restoreNotes } from '@fendles/client/writes/notes/deleteNotes'
import { fileNotes, removeNotesFromFendle } from '@fendles/client/writes/notes/fileNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { acceptMerge } from '@fendles/client/writes/notes/noteMerges'
import {
  moveSharedNote,
  removeMemberNote,
  restoreMemberNote,
} from '@fendles/client/writes/sharing/membersNotes'
import { rememberInvitation } from '@fendles/client/writes/sharing/rememberInvitation'
import { removeOwnNotes } from '@fendles/client/writes/sharing/removeOwnNotes'
import { isoNow } from '@fendles/core/dates/rowTime'
import { attachmentPath } from '@fendles/core/files/filePaths'
import { type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import { fendleSuggestions, merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { makeList, tasksOf } from '../notes/testListsApart'
import { fendleOp } from '../operations/testAccount'
import { accountRows } from '../storage/accountRows'
import { openTestDevice, type TestDevice } from '../testDevice'
import { startTestServer, type TestServer } from '../testServer'
import { openSharer } from './testSharers'

const PICTURE = new Uint8Array([1, 2, 3, 4])

let server: TestServer
let nora: Awaited<ReturnType<typeof openSharer>>
let elias: Awaited<ReturnType<typeof openSharer>>
let norasPhone: TestDevice
let eliasPhone: TestDevice
let garden: FendleId
let beds: FendleId
let noteId: NoteId

/** Nora's note has a picture, and is on a fendle that Elias may edit. */
beforeEach(async () => {
  server = await startTestServer()
  nora = await openSharer(server, 'nora')
  elias = await openSharer(server, 'elias')
  garden = await nora.fendle('Garden')
  beds = await nora.fendle('Beds', garden)
  norasPhone = await openTestDevice(server, nora, 'nora')
  eliasPhone = await openTestDevice(server, elias, 'elias')
  norasPhone.connect()
  eliasPhone.connect()
  const made = await norasPhone.write(makeNote, { content: 'Peas', fendles: [garden] })
  noteId = made.id
  await attach(norasPhone, noteId)
  await expect.poll(norasPhone.unsent).toEqual([])
  await nora.share({ kind: 'fendle', id: garden }, elias)
  await elias.answer()
  await expect.poll(eliasFiles).toMatchObject([{ filename: 'Bed' }])
})

afterEach(async () => {
  await Promise.all([norasPhone.close(), eliasPhone.close()])
  await server.stop()
})

async function attach({ files, write }: TestDevice, id: NoteId): Promise<void> {
  const picture = { id: newId(), mime: 'image/jpeg' } as const
  await files.write(attachmentPath(picture), PICTURE)
  const about = { kind: 'image', name: 'Bed', byteSize: PICTURE.length, inline: false } as const
  await write(addFile, { ...picture, ...about, noteId: id })
}

async function eliasFiles() {
  const files = sharedFilesOf(await readOnce(eliasPhone.db, sharedFilesRead(noteId)))
  return files.filter(({ byteVersion }) => byteVersion !== null)
}

async function whoseNote() {
  const rows = await readOnce(eliasPhone.db, whoseNoteRead(noteId, elias.userId))
  return whoseNoteOf(rows, { isComplete: true })
}

/** Whether Elias's phone shows the note as private. */
async function isInEliasInbox(id: NoteId): Promise<boolean> {
  const sql = Sql`SELECT 1 FROM item_categories
    WHERE item_id = ? AND category_id = ? AND deleted_at IS NULL`
  return (await eliasPhone.db.get(sql, [id, elias.inboxId])) !== null
}

const keepPicture = async () => {
  const [picture] = await eliasFiles()
  if (!picture) throw new Error('There is no picture.')
  return eliasPhone.downloadOriginal(picture)
}

test('a member keeps a note’s picture, until the note is no longer shared with them', async () => {
  const path = await keepPicture()
  expect(await eliasPhone.files.size(path)).toBe(PICTURE.length)
  expect(await whoseNote()).toMatchObject({ kind: 'shared', sharedFendles: [{ name: 'Garden' }] })

  const note = eliasPhone.openNoteText(noteId)
  await expect.poll(() => note.doc?.getText('body').toString()).toBe('Peas')
  // Wait until the phone has stored Elias's access. Otherwise, it keeps the text when access ends.
  const accessSql = Sql`SELECT 1 FROM client_state WHERE name = ?`
  const storedAccess = () => eliasPhone.db.get(accessSql, [noteAccessName(elias.userId, noteId)])
  await expect.poll(storedAccess).not.toBeNull()
  await eliasPhone.disconnect()
  await nora.end({ kind: 'fendle', id: garden }, elias)
  eliasPhone.connect()
  await expect.poll(whoseNote).toMatchObject({ kind: 'ended' })
  await expect.poll(() => eliasPhone.files.size(path)).toBeNull()
  const facts = JSON.stringify(await eliasPhone.rows())
  expect(facts).not.toContain('Peas')
  expect(await eliasPhone.db.getAll(Sql`SELECT * FROM note_text_docs`)).toEqual([])
  await expect(
    eliasPhone.downloadOriginal({ noteId, kind: 'attachments', id: newId() }),
  ).rejects.toThrow('This original is unavailable for the shared note.')
})

test('a person who loses access to a fendle sees which of their notes are still on it, and can take them off', async () => {
  const onGarden = await elias.note('Mint', garden)
  const onBeds = await elias.note('Thorns', beds)
  const { db } = eliasPhone
  const left = () => readOnce(db, leftFendlesOfNoteRead(onBeds))
  const unfiled = async () => (await readOnce(db, noteCountRead('unfiled')))[0]?.count
  const ends = () => readOnce(db, unseenEndedSharesRead())
  await expect.poll(async () => (await readOnce(db, noteCountRead('all')))[0]?.count).toBe(2)

  await nora.end({ kind: 'fendle', id: garden }, elias)
  await expect.poll(ends).toMatchObject([{ fendle: 'Garden', reason: 'removed', notes: 2 }])
  expect([await left(), await unfiled()]).toMatchObject([
    [{ name: 'Beds', ownerName: expect.stringContaining('nora') }],
    0,
  ])
  await eliasPhone.write(removeOwnNotes, garden)
  await expect.poll(() => [onGarden, onBeds].map(elias.fendlesOf)).toEqual([[], []])
  expect([await left(), await unfiled()]).toEqual([[], 2])
})

test('a fendle moved out of a shared one is only news for members whose notes were on it', async () => {
  const [path, gifts] = [await nora.fendle('Path', garden), await nora.fendle('Gifts', garden)]
  await elias.note('Gravel', path)
  for (const fendleId of [gifts, path]) {
    await nora.push(fendleOp(fendleId, { parentId: null }))
    const reason = async () => (await readOnce(eliasPhone.db, endedShareRead(fendleId)))[0]?.reason
    await expect.poll(reason).toBe('stopped')
  }
  const news = await readOnce(eliasPhone.db, unseenEndedSharesRead())
  expect(news.map(({ fendle }) => fendle)).toEqual(['Path'])
})

test('a checklist line that the owner deletes comes back with its due day if a member has written in it', async () => {
  const id = await makeList(norasPhone, 'Seeds\n- [ ] peas\n- [ ] red')
  await norasPhone.write(changeNoteText, {
    noteId: id,
    content: 'Seeds\n- [ ] peas\n- [ ] red mint',
  })
  await expect.poll(norasPhone.unsent).toEqual([])
  await nora.share({ kind: 'note', id }, elias)
  await elias.answer()
  const note = eliasPhone.openNoteText(id)
  await expect.poll(() => note.getSnapshot().status.editable).toBe(true)
  await eliasPhone.disconnect()
  const body = note.doc?.getText('body')
  body?.insert(body.length, ', fresh')
  await note.flushLocal()
  await norasPhone.write(changeNoteText, { noteId: id, content: 'Seeds\n- [ ] peas' })
  await expect.poll(norasPhone.unsent).toEqual([])
  eliasPhone.connect()
  const tasks = async () =>
    (await tasksOf(norasPhone, id)).map(({ name, day }) => `${name} ${day}`).toSorted()
  await expect.poll(tasks).toEqual(['Seeds null', 'peas 2026-05-01', 'red mint, fresh 2026-05-02'])
})

test('text that reaches the server after the sharing has ended stays with its writer', async () => {
  const note = eliasPhone.openNoteText(noteId)
  await expect.poll(() => note.getSnapshot().status.editable).toBe(true)
  const typed = note.doc?.getText('body')
  await nora.end({ kind: 'fendle', id: garden }, elias)
  typed?.insert(typed.length, ' and beans')
  const kept = async () =>
    keptTextsOf(await readOnce(eliasPhone.db, keptTextsRead(elias.userId))).map(({ body }) => body)
  await expect.poll(kept).toEqual(['and beans'])
  await expect.poll(() => note.doc).toBeNull()
  const words = await norasPhone.db.get(Sql`SELECT content FROM items WHERE id = ?`, [noteId])
  expect(words).toEqual({ content: 'Peas' })
})

test('a member keeps text that the server’s restored backup doesn’t contain, and text typed later reaches the note', async () => {
  const note = eliasPhone.openNoteText(noteId)
  const type = async (words: string) => {
    await expect.poll(() => note.getSnapshot().status.editable).toBe(true)
    const body = note.doc?.getText('body')
    body?.insert(body.length, words)
    await note.flushLocal()
  }
  const content = () => accountRows(server.context.db, nora.userId).find(notes, noteId)?.content
  const norasNote = norasPhone.openNoteText(noteId)
  await expect.poll(() => norasNote.doc?.getText('body').toString()).toBe('Peas')
  norasNote.doc?.getText('body').insert(4, ', beans')
  await expect.poll(content).toBe('Peas, beans')
  const backup = join(server.folder, 'backup.db')
  server.context.db.exec(Sql`VACUUM INTO ${quoteText(backup)}`)

  norasNote.doc?.getText('body').insert(11, ', hers')
  await expect.poll(() => note.doc?.getText('body').toString()).toBe('Peas, beans, hers')
  await type(', his')
  await expect.poll(content).toBe('Peas, beans, hers, his')
  await expect
    .poll(() => eliasPhone.db.getAll(Sql`SELECT id FROM note_people_actions`))
    .toHaveLength(2)
  norasNote.close()
  await norasPhone.disconnect()
  await server.restart(() => {
    for (const end of ['-wal', '-shm'])
      rmSync(join(server.folder, `server.db${end}`), { force: true })
    copyFileSync(backup, join(server.folder, 'server.db'))
  })

  // Elias types this before his phone has the restored text, so it can't be added to the note.
  await type(', early')
  const kept = async () =>
    keptTextsOf(await readOnce(eliasPhone.db, keptTextsRead(elias.userId))).map(({ body }) => body)
  await expect.poll(kept).toEqual([', early', ', his'])
  await expect.poll(() => note.doc?.getText('body').toString()).toBe('Peas, beans')
  await type(', late')
  await expect.poll(content).toBe('Peas, beans, late')
  expect(await eliasPhone.db.getAll(Sql`SELECT id FROM note_text_updates`)).toEqual([])
  note.close()
})

test.each([
  [
    'typed',
    (id: NoteId) => eliasPhone.write(changeNoteText, { noteId: id, content: 'A surprise' }),
  ],
  ['attached', (id: NoteId) => attach(eliasPhone, id)],
])(
  'what a member %s offline in a private note stays private, even if the note has returned twice and moved by then',
  async (_, add) => {
    const { id } = await eliasPhone.write(makeNote, { content: 'Hedge', fendles: [garden] })
    await expect.poll(nora.mayRead).toEqual([id])
    const shared = { kind: 'fendle', id: garden } as const
    const { removed, endingId } = await nora.stop(shared)
    await expect.poll(() => isInEliasInbox(id)).toBe(true)
    await eliasPhone.disconnect()
    await add(id)
    await nora.restore(shared, removed, endingId)
    const again = await nora.stop(shared)
    await nora.restore(shared, again.removed, again.endingId)
    expect(elias.fendlesOf(id)).toEqual([garden])
    // Fails until the note has returned to her phone.
    const move = () => norasPhone.write(moveSharedNote, { noteId: id, from: garden, to: beds })
    await vi.waitFor(move, { timeout: 60_000 })
    await expect.poll(() => elias.fendlesOf(id)).toEqual([beds])

    eliasPhone.connect()
    await expect.poll(eliasPhone.unsent).toEqual([])
    await expect.poll(() => elias.fendlesOf(id)).toEqual([elias.inboxId])
    expect(nora.mayRead()).toEqual([])
  },
)

test('what a member types offline in a private note stays private, even if it has returned to two fendles', async () => {
  const shed = await nora.fendle('Shed')
  await nora.share({ kind: 'fendle', id: shed }, elias)
  await elias.answer()
  const id = await elias.note('Hedge', garden)
  await elias.push({ entity: 'item_category', entityId: id, payload: { categoryId: shed } })
  const shared = [garden, shed].map((fendle) => ({ kind: 'fendle', id: fendle }) as const)
  const stopped = []
  for (const one of shared) stopped.push({ one, ...(await nora.stop(one)) })
  await expect.poll(() => isInEliasInbox(id)).toBe(true)
  await eliasPhone.disconnect()
  await eliasPhone.write(changeNoteText, { noteId: id, content: 'A surprise' })
  for (const { one, removed, endingId } of stopped) await nora.restore(one, removed, endingId)
  expect(elias.fendlesOf(id)).toHaveLength(2)

  eliasPhone.connect()
  await expect.poll(() => elias.fendlesOf(id)).toEqual([elias.inboxId])
})

test('changes made offline show notes to nobody who got access in the meantime', async () => {
  const diary = await nora.fendle('Diary')
  const letters = await nora.fendle('Letters')
  await nora.note('A letter', letters)
  const [kept, deleted] = [await nora.note('Weather', diary), await nora.note('Deleted', diary)]
  const [filed, merged, sorted] = [
    await nora.note('Filed'),
    await nora.note('Merged'),
    await nora.note('Sorted'),
  ]
  await nora.push({ entity: 'item', entityId: deleted, op: 'delete' })
  const [mergeId, suggestionId] = [newId(), newId()]
  const times = { created_at: isoNow(), updated_at: isoNow(), status: 'pending' }
  const pair = { primary_item_id: kept, candidate_item_id: merged }
  nora.rows.insert(merge_suggestions, { id: mergeId, ...pair, ...times })
  const inDiary = { name: 'Dreams', parent_category_id: diary, source_item_id: sorted }
  nora.rows.insert(fendleSuggestions, { id: suggestionId, ...inDiary, ...times })
  const { db, write } = norasPhone
  await expect.poll(() => db.getAll(Sql`SELECT id FROM category_suggestions`)).toHaveLength(1)

  await norasPhone.disconnect()
  await write(fileNotes, { noteIds: [filed], to: diary })
  await write(moveFendle, { fendleId: letters, parentId: diary })
  await write(restoreNotes, [deleted])
  await write(acceptMerge, mergeId)
  await write(decideFendleSuggestion, suggestionId, 'accepted')
  await nora.share({ kind: 'fendle', id: diary }, elias)
  await elias.answer()
  norasPhone.connect()
  await expect.poll(norasPhone.unsent).toEqual([])
  await expect
    .poll(() => Object.keys(elias.sees()).toSorted())
    .toEqual(['Beds', 'Diary', 'Garden', 'Peas', 'Weather'])
  expect(nora.fendleNamesOf(deleted)).toEqual(['Inbox'])
})

test('a note that is added right after inviting somebody reaches them, although the invitation hasn’t arrived by sync', async () => {
  const diary = await nora.fendle('Diary')
  const filed = await nora.note('Filed')
  const { db, write } = norasPhone
  await expect.poll(() => db.get(Sql`SELECT id FROM items WHERE id = ?`, [filed])).toBeTruthy()
  await norasPhone.disconnect()
  await write(rememberInvitation, await nora.share({ kind: 'fendle', id: diary }, elias))
  await write(fileNotes, { noteIds: [filed], to: diary })
  await elias.answer()
  norasPhone.connect()
  await expect.poll(() => Object.keys(elias.sees())).toContain('Filed')
})

test('an owner can move a member’s note to another fendle, take it off and put it back', async () => {
  const { id } = await eliasPhone.write(makeNote, { content: 'Hedge', fendles: [garden] })
  const fendlesOn =
    (device: TestDevice, table = 'shared_fendle_links') =>
    async () => {
      const found = await device.db.getAll<{ fendle: FendleId }>(
        table === 'item_categories'
          ? Sql`SELECT category_id AS fendle FROM item_categories WHERE item_id = ? AND deleted_at IS NULL`
          : Sql`SELECT fendle_id AS fendle FROM shared_fendle_links WHERE item_id = ?`,
        [id],
      )
      return found.map(({ fendle }) => fendle)
    }
  const onNoras = fendlesOn(norasPhone)
  const onElias = fendlesOn(eliasPhone, 'item_categories')
  await expect.poll(onNoras).toEqual([garden])

  await norasPhone.write(moveSharedNote, { noteId: id, from: garden, to: beds })
  expect(await onNoras()).toEqual([beds])
  await expect.poll(onElias).toEqual([beds])
  await expect.poll(norasPhone.unsent).toEqual([])
  expect(await onNoras()).toEqual([beds])

  const taken = { noteId: id, fendleId: beds }
  await norasPhone.write(removeMemberNote, taken)
  const takenAt = Date.now()
  await expect.poll(onElias).toEqual([elias.inboxId])
  const back = { ...taken, writerId: elias.userId, takenAt }
  expect(await norasPhone.write(restoreMemberNote, back)).toBeNull()
  await expect.poll(onElias).toEqual([beds])
  await expect.poll(onNoras).toEqual([beds])

  await eliasPhone.write(removeNotesFromFendle, {
    noteIds: [id],
    from: { fendleId: garden, onlyHere: false },
  })
  await expect.poll(onNoras).toEqual([])
})
