import { existsSync } from 'node:fs'
import { isoNow } from '@fendles/core/dates/rowTime'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { attachments, thingLinks } from '@fendles/core/schema/noteTables'
import { joinSql, quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { things } from '@fendles/core/schema/things'
import { listNoteAttachmentsResponseSchema } from '@fendles/core/wire/attachments'
import {
  duplicateNoteResponseSchema,
  restoreNotesResponseSchema,
} from '@fendles/core/wire/noteActions'
import { paths } from '@fendles/core/wire/paths'
import {
  RECENTLY_DELETED_DAYS,
  recentlyDeletedResponseSchema,
} from '@fendles/core/wire/recentlyDeleted'
import {
  restoreChoicesResponseSchema,
  restoreReviewResponseSchema,
} from '@fendles/core/wire/restoreReview'
import { createAttachmentUploadResponseSchema } from '@fendles/core/wire/uploads'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { z } from 'zod'
import { filePath } from '../../files/filePaths'
import { fendlesOfNote } from '../../operations/noteFilings'
import {
  fendleOp,
  noteOp,
  openTestAccount,
  type TestAccount,
  thingOp,
} from '../../operations/testAccount'
import { accountRows } from '../../storage/accountRows'
import { accountTables } from '../../storage/libraryTables'
import { accepted_merges } from '../../storage/serverTables'
import { startTestServer, type TestServer } from '../../testServer'
import { unzip } from './testUnzip'

let server: TestServer
let anna: TestAccount
let noteId: NoteId

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())
beforeEach(async () => {
  anna = await openTestAccount(server)
  noteId = newId()
})

test('copies a note’s text, files, fendles and things, but not its tasks', async () => {
  await makeNote('Pack')
  const picture = await attach('sun.png', 'the bytes')
  const [trips, rome] = [newId(), newId()]
  await anna.push(
    fendleOp(trips, { name: 'Trips' }),
    { entity: 'item_category', entityId: noteId, payload: { categoryId: trips } },
    thingOp(rome, { name: 'Rome', kind: 'place' }),
    linkOp(rome),
    ...taskOps('Pack'),
  )
  const content = `Pack\n\n![](fendles://attachment/${picture})`
  const request = { id: newId(), content, title: 'Rome' }
  const duplicate = () => post(paths.note.duplicate(noteId), request, duplicateNoteResponseSchema)
  const copy = await duplicate()
  expect(copy).toEqual({ id: expect.any(String), replayed: false })
  expect(await duplicate()).toEqual({ id: copy.id, replayed: true })

  const { attachments } = await get(paths.files.ofNote(copy.id), listNoteAttachmentsResponseSchema)
  const [file] = attachments
  expect(file).toMatchObject({ filename: 'sun.png' })
  expect(file?.id).not.toBe(picture)
  expect(await (await fetch(file?.url ?? '')).text()).toBe('the bytes')
  expect(anna.rows.find(notes, copy.id)).toMatchObject({
    title: 'Rome',
    content: `Pack\n\n![](fendles://attachment/${file?.id})`,
  })
  expect(fendlesOfNote(anna, copy.id)).toEqual([trips])
  expect(linkedTo(copy.id)).toEqual([rome])
})

test('repeating a request to copy a note makes a second copy only if the first was deleted', async () => {
  await makeNote('Pack')
  const request = { id: newId(), content: 'Pack', title: null }
  const duplicate = () => post(paths.note.duplicate(noteId), request, duplicateNoteResponseSchema)
  const first = await duplicate()
  await anna.push(noteOp(first.id, {}, { op: 'delete' }))
  const second = await duplicate()
  expect(anna.rows.find(notes, second.id)).toMatchObject({ content: 'Pack', deleted_at: null })
  expect(await duplicate()).toEqual({ id: second.id, replayed: true })
})

test('refuses to copy, export or restore another person’s note', async () => {
  await makeNote('Private')
  const owner = anna
  anna = await openTestAccount(server)
  const body = { id: newId(), content: '', title: null }
  const answers = [
    await anna.ask(paths.note.duplicate(noteId), { method: 'POST', body }),
    await anna.ask(paths.note.export(noteId)),
  ]
  expect(answers.map(({ status }) => status)).toEqual([404, 404])
  await owner.push(noteOp(noteId, {}, { op: 'delete' }))
  expect(await restore(noteId)).toEqual(['not_found'])
})

test('exports the text with all files, or refuses if one is missing', async () => {
  await makeNote('Sun', { title: 'Rome: day 1' })
  const picture = await attach('sun.png', 'the bytes')
  const answer = await anna.ask(paths.note.export(noteId))
  expect(answer.headers.get('content-type')).toBe('application/zip')
  expect(unzip(Buffer.from(await answer.arrayBuffer()))).toEqual({
    'Rome day 1.md': '# Rome: day 1\n\nSun\n\n![sun.png](files/sun.png)\n',
    'files/sun.png': 'the bytes',
  })

  await announce('late.png', 3)
  const refused = await anna.ask(paths.note.export(noteId))
  expect([refused.status, await refused.json()]).toEqual([
    503,
    expect.objectContaining({ code: 'file_not_copied' }),
  ])
  expect(existsSync(pathOf(picture))).toBe(true)
})

test('restores a note without its tasks, and then the tasks that the person chooses', async () => {
  await makeNote('- [ ] Pack\n- [ ] Call')
  const [pack = '', call = ''] = await makeTasks('Pack', 'Call')
  // A subtask that was added on the task's page isn't in the note, so it comes back with its task.
  const tent = await makeSubtask(pack, 'Tent')
  await anna.push(noteOp(noteId, {}, { op: 'delete' }))
  expect(await restore(noteId)).toEqual(['restored'])
  expect(await restore(noteId)).toEqual(['already_restored'])
  expect(linkedTo(noteId)).toEqual([])

  const { review } = await readReview()
  expect(anna.rows.find(notes, noteId)?.restore_review_id).toBe(review?.reviewId)
  expect(review?.candidates.map(({ name, newerDeletion }) => [name, newerDeletion])).toEqual([
    ['Pack', false],
    ['Call', false],
  ])
  expect(await choose(review, [pack])).toEqual({ restored: [pack] })
  expect(linkedTo(noteId)).toEqual([pack])
  for (const id of [pack, tent]) expect(anna.rows.find(things, id)?.deleted_at).toBeNull()
  expect(anna.rows.find(things, call)?.deleted_at).not.toBeNull()
  expect(await readReview()).toEqual({ review: null })
})

test.each([
  ['was deleted', 0],
  // Older apps delete the task and its note with operations of their own.
  ['was deleted by an older app that was offline for weeks', 40],
])(
  'restores a task with its subtasks, without asking, if it %s with its own note',
  async (...row) => {
    const [_how, daysLate] = row
    const deviceTime = Date.now() - daysLate * 24 * 3600_000
    const at = (minutes: number) => ({
      clientUpdatedAt: isoNow(new Date(deviceTime + minutes * 60_000)),
    })
    const [trip, tent] = [newId(), newId()]
    const anchor = { anchorStart: 0, anchorEnd: 4, anchorText: 'Trip' }
    const link = { entity: 'item_entity', entityId: noteId }
    await anna.push(
      noteOp(noteId, { content: 'Trip', source: 'text' }, at(-9)),
      thingOp(trip, { name: 'Trip', kind: 'task', state: 'open' }, at(-9)),
      { ...link, payload: { entityId: trip, ...anchor }, ...at(-9) },
      thingOp(tent, { name: 'Tent', kind: 'task', parentEntityId: trip }, at(-9)),
    )
    const gone = { op: 'delete', ...at(-1) } as const
    const own = [
      thingOp(tent, {}, gone),
      { ...link, payload: { entityId: trip }, ...gone },
      thingOp(trip, {}, gone),
    ]
    await anna.push(...(daysLate > 0 ? own : []), noteOp(noteId, {}, gone))
    expect(anna.rows.findAll(things, [trip, tent]).map((task) => task.deleted_at)).not.toContain(
      null,
    )
    expect(await restore(noteId)).toEqual(['restored'])
    expect(linkedTo(noteId)).toEqual([trip])
    expect(anna.rows.findAll(things, [trip, tent]).map((task) => task.deleted_at)).toEqual([
      null,
      null,
    ])
    expect(await readReview()).toEqual({ review: null })
  },
)

test('doesn’t restore a task that was deleted separately, or that changed after it was offered', async () => {
  await makeNote('Trip')
  const [pack = '', call = ''] = await makeTasks('Pack', 'Call')
  const minutesAgo = (minutes: number) => isoNow(new Date(Date.now() - minutes * 60_000))
  await anna.push(noteOp(noteId, {}, { op: 'delete', clientUpdatedAt: minutesAgo(5) }))
  anna.rows.update(things, call, { deleted_at: minutesAgo(2) })
  await restore(noteId)
  const { review } = await readReview()
  anna.rows.update(things, pack, { name: 'Pack the bag' })
  await expect(choose(review, [pack])).rejects.toThrow('review_changed')

  // If the note is deleted and restored again before the person has chosen, the same choices are offered.
  await anna.push(noteOp(noteId, {}, { op: 'delete' }))
  await restore(noteId)
  const { review: nextReview } = await readReview()
  expect(nextReview?.candidates.map(({ name, newerDeletion }) => [name, newerDeletion])).toEqual([
    ['Pack the bag', false],
    ['Call', true],
  ])
  expect(await choose(nextReview, [pack, call])).toEqual({ restored: [pack] })
})

test('undoing the deletion of a note also restores its tasks, without asking', async () => {
  await makeNote('Trip')
  const tasks = await makeTasks('Pack', 'Call')
  await anna.push(noteOp(noteId, {}, { op: 'delete' }), noteOp(noteId, {}))
  expect(linkedTo(noteId)).toEqual(tasks)
  expect(await readReview()).toEqual({ review: null })
})

test('lists recently deleted notes in pages, latest first', async () => {
  const hour = 3600_000
  const at = (hours: number) => isoNow(new Date(Date.now() - hours * hour))
  const times = { client_updated_at: at(0), created_at: at(0), updated_at: at(0) }
  const insert = (content: string, hoursAgo: number, row: object = {}) => {
    const id = newId()
    const fields = { id, user_id: anna.userId, content, source: 'text', deleted_at: at(hoursAgo) }
    anna.rows.insert(notes, { ...fields, ...times, ...row })
    return id
  }
  for (let index = 0; index < 201; index += 1) insert(`Note ${index}`, 10)
  const together = { deleted_at: at(1) }
  const latest = insert('The latest of them', 1, together)
  const part = insert('A part of it', 1, { parent_item_id: latest, ...together })
  insert('A part of the part', 1, { parent_item_id: part, ...together })
  insert('A part that was deleted before', 2, { parent_item_id: latest })
  insert('Long ago', (RECENTLY_DELETED_DAYS + 1) * 24)

  const read = (query: string) =>
    get(`${paths.note.recentlyDeleted}?${query}`, recentlyDeletedResponseSchema)
  const first = await read('excerptChars=10')
  expect(first.notes).toHaveLength(200)
  const [newest, next] = first.notes
  const itself = { excerpt: 'The latest', excerptCut: true, subNotes: 2 }
  expect(newest).toMatchObject({ id: latest, ...itself })
  expect(next).toMatchObject({ excerpt: 'A part tha', subNotes: 0 })
  const second = await read(`notesBefore=${encodeURIComponent(first.notesCursor ?? '')}`)
  expect([second.notes.length, second.moreNotes, second.notesCursor]).toEqual([3, false, null])
  expect(new Set([...first.notes, ...second.notes].map(({ id }) => id)).size).toBe(203)
})

test('erases a note, its files and its tasks once the note can no longer be restored', async () => {
  await makeNote('Zanzibar', { title: 'Zanzibar' })
  const picture = await attach('zanzibar.png', 'Zanzibar')
  const tasks = await makeTasks('Zanzibar')
  await makeSubtask(tasks[0] ?? '', 'Zanzibar')
  const kept = newId()
  await anna.push(noteOp(kept, { content: 'Kept', source: 'text' }))
  const longAgo = isoNow(new Date(Date.now() - (RECENTLY_DELETED_DAYS + 1) * 24 * 3600_000))
  const merge = { id: newId(), primary_item_id: noteId, candidate_item_id: kept }
  const times = { created_at: longAgo, updated_at: longAgo }
  anna.rows.insert(merge_suggestions, { ...merge, ...times, status: 'accepted' })
  const words = { content_before: 'Zanzibar', content_after: 'Zanzibar' }
  const accepted = { id: merge.id, ...words, linked_ids: [], accepted_at: longAgo }
  anna.rows.insert(accepted_merges, accepted)
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(longAgo) })
  await anna.push(noteOp(noteId, {}, { op: 'delete' }))
  // Another device had added a task before it deleted the note too.
  await anna.push(...taskOps('Zanzibar'), noteOp(noteId, {}, { op: 'delete' }))
  vi.useRealTimers()
  expect(tablesWith('Zanzibar')).not.toEqual([])

  await server.restart()
  await expect.poll(() => tablesWith('Zanzibar')).toEqual([])
  const rows = accountRows(server.context.db, anna.userId)
  expect(rows.find(notes, noteId)).toBeUndefined()
  expect(rows.find(things, tasks[0] ?? '')).toBeUndefined()
  expect(existsSync(pathOf(picture))).toBe(false)
  expect(rows.find(notes, kept)).toBeDefined()
})

test('keeps deleted notes if the server starts twice with a date in the future', async () => {
  await makeNote('Zanzibar')
  // Files are erased after notes. Once this one is gone, the note would be gone too.
  const expired = await attach('zanzibar.png', 'Zanzibar')
  const longAgo = isoNow(new Date(Date.now() - (RECENTLY_DELETED_DAYS + 1) * 24 * 3600_000))
  anna.rows.update(attachments, expired, { deleted_at: longAgo })
  await anna.push(noteOp(noteId, {}, { op: 'delete' }))
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2099-02-27') })
  await server.restart()
  await server.restart()
  const rows = accountRows(server.context.db, anna.userId)
  await expect.poll(() => rows.find(attachments, expired)).toBeUndefined()
  vi.useRealTimers()
  expect(rows.find(notes, noteId)).toBeDefined()
})

test('restores a note even if its deletion reached the server weeks late', async () => {
  const deletedAt = Date.now() - 40 * 24 * 3600_000
  vi.useFakeTimers({ toFake: ['Date'], now: deletedAt - 1000 })
  await makeNote('Zanzibar')
  vi.useRealTimers()
  const clientUpdatedAt = isoNow(new Date(deletedAt))
  await anna.push(noteOp(noteId, {}, { op: 'delete', clientUpdatedAt }))
  await server.restart()
  expect(await restore(noteId)).toEqual(['restored'])
})

test('never restores a note that is half erased', async () => {
  await makeNote('Zanzibar')
  // Erasing many files is slow. If it could be interrupted, the restore below would interrupt it.
  for (let count = 0; count < 200; count++) {
    const file = { id: newId(), noteId, announced: null, mime: 'image/png', createdAt: isoNow() }
    server.context.files.announce(anna.userId, { ...file, belongsTo: 'attachment' })
  }
  const longAgo = isoNow(new Date(Date.now() - (RECENTLY_DELETED_DAYS + 1) * 24 * 3600_000))
  accountRows(server.context.db, anna.userId).update(notes, noteId, { deleted_at: longAgo })
  await server.restart()
  const [outcome] = await anna.outcomes(noteOp(noteId, {}))
  await server.restart()
  const isThere = accountRows(server.context.db, anna.userId).find(notes, noteId) !== undefined
  expect(isThere).toBe(outcome === 'applied')
})

async function makeNote(content: string, more: object = {}): Promise<void> {
  await anna.push(noteOp(noteId, { content, source: 'text', ...more }))
}

async function makeTasks(...names: string[]): Promise<string[]> {
  const ids = names.map(() => newId())
  for (const [index, name] of names.entries()) await anna.push(...taskOps(name, ids[index]))
  return ids
}

async function makeSubtask(parentEntityId: string, name: string): Promise<string> {
  const id = newId()
  await anna.push(thingOp(id, { name, kind: 'task', state: 'open', parentEntityId }))
  return id
}

function taskOps(name: string, id = newId()) {
  return [thingOp(id, { name, kind: 'task', state: 'open' }), linkOp(id)]
}

function linkOp(thingId: string) {
  return { entity: 'item_entity', entityId: noteId, payload: { entityId: thingId } }
}

function linkedTo(id: string): string[] {
  const links = anna.rows.where(thingLinks, Sql`"item_id" = ? AND "deleted_at" IS NULL`, id)
  return links.map(({ entity_id }) => entity_id).toSorted()
}

async function get<Schema extends z.ZodType>(path: string, schema: Schema) {
  return schema.parse(await (await anna.ask(path)).json())
}

async function post<Schema extends z.ZodType>(path: string, body: object, schema: Schema) {
  const answer = await anna.ask(path, { method: 'POST', body })
  if (!answer.ok) throw new Error(await answer.text())
  return schema.parse(await answer.json())
}

async function restore(...ids: string[]): Promise<string[]> {
  const { results } = await post(paths.note.restore, { ids }, restoreNotesResponseSchema)
  return results.map(({ status }) => status)
}

const readReview = () => get(paths.note.restoreReview(noteId), restoreReviewResponseSchema)

function choose(review: Awaited<ReturnType<typeof readReview>>['review'], ids: readonly string[]) {
  const choices = review?.candidates.map(({ id, version }) => ({
    id,
    version,
    restore: ids.includes(id),
  }))
  const body = { reviewId: review?.reviewId, choices }
  return post(paths.note.restoreReview(noteId), body, restoreChoicesResponseSchema)
}

async function announce(filename: string, byteSize: number) {
  const file = { id: newId(), kind: 'image', mime: 'image/png', inline: false, filename, byteSize }
  const body = { ...file, addedAt: new Date().toISOString() }
  return post(paths.files.upload(noteId), body, createAttachmentUploadResponseSchema)
}

async function attach(filename: string, bytes: string): Promise<string> {
  const { attachment, uploadUrl } = await announce(filename, bytes.length)
  await fetch(uploadUrl ?? '', { method: 'PUT', body: bytes })
  return attachment.id
}

function pathOf(id: string): string {
  return filePath(server.context.settings.dataFolder, anna.userId, { id, belongsTo: 'attachment' })
}

/** Searches all columns as hex, because some contain bytes. */
function tablesWith(word: string): string[] {
  const { db } = server.context
  const hex = Buffer.from(word).toString('hex')
  const tables = [...accountTables.map(({ name }) => name), 'stored_files', 'sync_log']
  return tables.filter((name) => {
    const columns = db.prepare(Sql`SELECT name FROM pragma_table_info(?)`).all(name)
    const holds = columns.map(
      (column) => Sql`instr(lower(hex(${quoteIdent(String(column.name))})), ${quoteText(hex)})`,
    )
    return db.prepare(Sql`SELECT 1 FROM ${quoteIdent(name)} WHERE ${joinSql(holds, ' OR ')}`).get()
  })
}
