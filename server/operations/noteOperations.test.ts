import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { notes } from '@fendles/core/schema/notes'
import {
  note_looks,
  note_pairs,
  note_text_changes,
  recordings,
  thingLinks,
} from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import * as Y from 'yjs'
import { note_documents } from '../storage/serverTables'
import { startTestServer, type TestServer } from '../testServer'
import { minutesFromNow, noteOp, openTestAccount, type TestAccount, thingOp } from './testAccount'

let server: TestServer
let anna: TestAccount
let id: NoteId

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())
beforeEach(async () => {
  anna = await openTestAccount(server)
  id = newId()
})

test.each([
  ['changed nothing', 'Milk\nBread', 'Milk\nRye bread', 'Milk\nRye bread'],
  ['changed another line', 'Oat milk\nBread', 'Milk\nRye bread', 'Oat milk\nRye bread'],
  ['added a line', 'Milk\nBread\nEggs', 'Tea\nMilk\nBread', 'Tea\nMilk\nBread\nEggs'],
])('merges a changed text if another device has %s', async (_what, elsewhere, content, merged) => {
  const contentBase = 'Milk\nBread'
  await anna.push(noteOp(id, { content: contentBase, source: 'text' }))
  await anna.push(noteOp(id, { content: elsewhere, contentBase }))
  expect(await anna.outcomes(noteOp(id, { content, contentBase }))).toEqual(['applied'])
  expect(anna.rows.find(notes, id)?.content).toBe(merged)
})

test('keeps all stored words if new text arrives without `contentBase`', async () => {
  await anna.push(noteOp(id, { content: 'Milk and bread', source: 'text' }))
  await anna.push(noteOp(id, { content: 'Oat milk', source: 'text' }))
  expect(anna.rows.find(notes, id)?.content).toContain('and bread')
})

test.each([
  ['merges titles', 'trip to Rome', 'Summer trip', 0, 'applied', 'Summer trip to Rome'],
  ['uses the later title', 'Holiday', 'Journey', 5, 'applied', 'Journey'],
  ['ignores an earlier title', 'Holiday', 'Journey', -5, 'stale', 'Holiday'],
  ['removes a title', 'Holiday', null, 5, 'applied', null],
])(
  '%s after another device has renamed the note',
  async (_what, elsewhere, title, min, outcome, end) => {
    await anna.push(noteOp(id, { content: 'x', title: 'trip', source: 'text' }))
    await anna.push(noteOp(id, { title: elsewhere, titleBase: 'trip' }))
    // Text that is written after a title doesn't make the title newer.
    const later = { clientUpdatedAt: minutesFromNow(10) }
    await anna.push(noteOp(id, { content: 'x and y', contentBase: 'x' }, later))
    const clientUpdatedAt = minutesFromNow(min)
    const change = noteOp(id, { title, titleBase: 'trip' }, { clientUpdatedAt })
    expect(await anna.outcomes(change)).toEqual([outcome])
    expect(anna.rows.find(notes, id)?.title).toBe(end)
  },
)

test('a clock that is a year ahead doesn’t win against later changes', async () => {
  const ahead = { clientUpdatedAt: minutesFromNow(525_600) }
  await anna.push(noteOp(id, { content: 'x', title: 'Trip', source: 'text' }, ahead))
  await anna.push(noteOp(id, { title: 'Lake', titleBase: 'Trip' }, ahead))
  await anna.push(noteOp(id, { title: 'Sea', titleBase: 'Trip' }))
  expect(anna.rows.find(notes, id)?.title).toBe('Sea')
})

test('creates the same document for a new note as the device does', async () => {
  await anna.push(noteOp(id, { content: 'Milk', title: 'Shop', source: 'text' }))
  const state = new Uint8Array(anna.rows.find(note_documents, id)?.state ?? [])
  expect(state).toEqual(initialNoteState({ title: 'Shop', body: 'Milk' }))
})

test('deletes and restores a note together with its subnotes and the tasks that no other note has', async () => {
  const [other, subNote, ownTask, sharedTask, deletedTask] = Array.from({ length: 5 }, newId)
  const link = (note = '', entityId = '') => ({
    entity: 'item_entity',
    entityId: note,
    payload: { entityId },
  })
  await anna.push(
    noteOp(id, { content: 'Trip', source: 'text' }),
    noteOp(other ?? '', { content: 'Other', source: 'text' }),
    noteOp(subNote ?? '', { content: 'Part', source: 'text', parentItemId: id }),
    ...[ownTask, sharedTask, deletedTask].flatMap((task = newId()) => [
      thingOp(task, { name: task, kind: 'task' }, { clientUpdatedAt: minutesFromNow(-2) }),
      link(id, task),
    ]),
    link(other, sharedTask),
    thingOp(deletedTask ?? '', {}, { op: 'delete', clientUpdatedAt: minutesFromNow(-1) }),
  )
  const live = () => [
    ...anna.rows.where(notes, Sql`"deleted_at" IS NULL`).map((row) => row.id),
    ...anna.rows.where(things, Sql`"deleted_at" IS NULL`).map((row) => row.id),
  ]
  await anna.push(noteOp(id, {}, { op: 'delete' }))
  expect(live().sort()).toEqual([other, sharedTask].sort())
  // Devices send an empty change to restore a note.
  await anna.push(noteOp(id, {}))
  expect(live().sort()).toEqual([id, other, subNote, ownTask, sharedTask].sort())
  const links = anna.rows.where(thingLinks, Sql`"item_id" = ? AND "deleted_at" IS NULL`, id)
  expect(links.map(({ entity_id }) => entity_id).sort()).toEqual([ownTask, sharedTask].sort())

  await anna.push(noteOp(id, {}, { op: 'delete' }))
  await anna.push(thingOp(ownTask ?? '', { name: 'Changed later' }))
  expect(live().sort()).toEqual([id, other, subNote, ownTask, sharedTask].sort())
  expect(anna.rows.find(notes, id)?.content).toContain('so it came back')
})

test.each([
  ['new text restores', { content: 'Milk\n\nTea', contentBase: 'Milk' }, true],
  ['unchanged text doesn’t restore', { content: 'Milk', contentBase: 'Mil' }, false],
  ['unpinning doesn’t restore', { pinnedAt: null }, false],
])('%s a note that another device has deleted', async (_what, payload, isBack) => {
  const text = { content: 'Milk', source: 'text' }
  await anna.push(noteOp(id, text), noteOp(id, {}, { op: 'delete' }), noteOp(id, payload))
  expect(anna.rows.find(notes, id)?.deleted_at === null).toBe(isBack)
  if (!isBack) return
  // More text that the device wrote before it knew about the deletion.
  await anna.push(noteOp(id, { content: 'Milk\n\nTea\n\nBread', contentBase: 'Milk\n\nTea' }))
  const content = anna.rows.find(notes, id)?.content ?? ''
  expect(content).toMatch(/^Milk\n\nTea\n\nBread\n\n> This note was deleted on one device.*$/)
  await anna.push(noteOp(id, { content: 'Milk', contentBase: content }))
  expect(anna.rows.find(notes, id)?.content).toBe('Milk')
})

test.each([
  ['days', 3 * 24 * 60, true],
  ['an hour', 60, false],
])(
  'a deletion that arrives %s late takes newer text along, unless it is much newer',
  async (_how, minutes, isBack) => {
    const created = { clientUpdatedAt: minutesFromNow(-minutes - 1) }
    await anna.push(noteOp(id, { content: 'Milk', source: 'text' }, created))
    await anna.push(noteOp(id, { content: 'Milk and tea', contentBase: 'Milk' }))
    const late = { op: 'delete', clientUpdatedAt: minutesFromNow(-minutes) } as const
    expect(await anna.outcomes(noteOp(id, {}, late))).toEqual([isBack ? 'stale' : 'applied'])
    const note = anna.rows.find(notes, id)
    expect([note?.deleted_at === null, note?.content.includes('so it came back')]).toEqual([
      isBack,
      isBack,
    ])
  },
)

test('a deletion that arrives days late keeps a note if somebody has written in its sub-note', async () => {
  const [subNote, days] = [newId(), -3 * 24 * 60]
  const created = { clientUpdatedAt: minutesFromNow(days - 1) }
  await anna.push(
    noteOp(id, { content: 'Trip', source: 'text' }, created),
    noteOp(subNote, { content: 'Milk', source: 'text', parentItemId: id }, created),
    noteOp(subNote, { content: 'Milk and tea', contentBase: 'Milk' }),
  )
  await anna.push(noteOp(id, {}, { op: 'delete', clientUpdatedAt: minutesFromNow(days) }))
  const live = anna.rows.where(notes, Sql`"deleted_at" IS NULL`)
  expect(live.map((note) => note.id).toSorted()).toEqual([id, subNote].toSorted())
})

test('a note over the length limit can only get shorter', async () => {
  const stored = '中'.repeat(1_400_000)
  await anna.push(noteOp(id, { content: 'Milk', source: 'text' }))
  anna.rows.update(notes, id, { content: stored })
  const change = (content: string) => noteOp(id, { content, contentBase: stored })
  const outcomes = await anna.outcomes(change(`${stored}!`), change(stored.slice(1)))
  expect(outcomes).toEqual(['not_valid', 'applied'])
})

test('accepts operations about a new note before its text has arrived', async () => {
  const task = newId()
  const draft = noteOp(id, { content: '', initialDocument: true, source: 'text' })
  const ops = [
    draft,
    { entity: 'item_category', entityId: id, payload: { categoryId: anna.inboxId } },
    thingOp(task, { name: 'Call', kind: 'task' }),
    { entity: 'item_entity', entityId: id, payload: { entityId: task } },
    noteOp(id, { content: 'Words', contentBase: '' }),
    { ...draft, opId: newId() },
  ]
  expect(new Set(await anna.outcomes(...ops))).toEqual(new Set(['applied']))
  expect(anna.rows.find(notes, id)).toMatchObject({ content: 'Words', deleted_at: null })
})

test('a newer revision from the share sheet updates the note, but keeps what the person added', async () => {
  const shareKey = newId()
  const share = (revision: number, context: string) => ({
    entity: 'share_capture',
    entityId: id,
    payload: { shareKey, sharedText: 'https://example.org', context, revision },
  })
  await anna.push(share(1, 'Read this'))
  const contentBase = 'Read this\n\nhttps://example.org'
  await anna.push(noteOp(id, { content: `${contentBase}\n\nMine`, contentBase }))
  expect(await anna.outcomes(share(3, 'Read this soon'), share(2, 'Read'))).toEqual([
    'applied',
    'share_revision_older',
  ])
  const merged = 'Read this soon\n\nhttps://example.org\n\nMine'
  expect(anna.rows.find(notes, id)).toMatchObject({
    content: merged,
    source_url: 'https://example.org',
  })
  const otherShare = { ...share(4, ''), payload: { ...share(4, '').payload, shareKey: newId() } }
  expect(await anna.outcomes(otherShare)).toEqual(['share_key_taken'])
})

test('restores the earlier text when a change by the server is undone, and keeps later text', async () => {
  await anna.push(noteOp(id, { content: 'Call Ann.\n\nThen Ben', source: 'text' }))
  const changeId = newId()
  const times = { created_at: minutesFromNow(0), updated_at: minutesFromNow(0) }
  anna.rows.insert(note_text_changes, {
    id: changeId,
    item_id: id,
    before_content: 'call ann',
    after_content: 'Call Ann.',
    ...times,
  })
  const payload = { undoneAt: minutesFromNow(0) }
  await anna.push({ entity: 'note_text_change', entityId: changeId, payload })
  expect(anna.rows.find(notes, id)?.content).toBe('call ann\n\nThen Ben')
})

test('combines what a person has seen of a note on two devices', async () => {
  const saw = (client: number, words: string) => {
    const document = new Y.Doc()
    document.clientID = client
    document.getText('body').insert(0, words)
    return Buffer.from(Y.encodeStateAsUpdate(document)).toString('base64')
  }
  const look = (state: string, lookedAt: string) => ({
    entity: 'note_look',
    entityId: id,
    payload: { state, lookedAt },
  })
  await anna.push(noteOp(id, { content: 'Milk Tea', source: 'text' }))
  const [before, now, later] = [-5, 0, 5].map(minutesFromNow) as [string, string, string]
  const broken = saw(1, 'x').slice(0, 8)
  const ops = [look(saw(1, 'Milk'), now), look(saw(2, 'Tea'), before), look(broken, later)]
  expect(await anna.outcomes(...ops)).toEqual(['applied', 'applied', 'note_look_refused'])
  const seen = new Y.Doc()
  const stored = anna.rows.find(note_looks, id)
  Y.applyUpdate(seen, Buffer.from(stored?.state ?? '', 'base64'))
  expect(seen.getText('body').toString()).toMatch(/^(MilkTea|TeaMilk)$/)
  expect(Date.parse(stored?.looked_at ?? '')).toBe(Date.parse(now))
})

test('keeps a recording’s transcript when its speakers are renamed', async () => {
  await anna.push(noteOp(id, { content: 'Voice recording', source: 'voice' }))
  const recording = newId()
  const payload = { itemId: id, recordedAt: minutesFromNow(0), durationMs: 900, liveWords: 'none' }
  const change = { entity: 'recording', entityId: recording, payload }
  await anna.push(change)
  const transcript = { transcript_status: 'done', transcript_text: 'Hello' }
  anna.rows.update(recordings, recording, transcript)
  await anna.push({ ...change, payload: { ...payload, speakerNames: { a: 'Ann' } } })
  expect(anna.rows.find(recordings, recording)).toMatchObject({
    duration_ms: 900,
    ...transcript,
    speaker_names: '{"a":"Ann"}',
  })
})

test('stores one row for a pair of notes, whichever comes first', async () => {
  const other = newId()
  const text = { content: 'x', source: 'text' }
  await anna.push(noteOp(id, text), noteOp(other, text))
  const pair = (from: string, to: string, kind: string) => ({
    entity: 'note_pair',
    entityId: from,
    payload: { otherItemId: to, kind },
  })
  const itself = pair(id, id, 'linked')
  const ops = [pair(other, id, 'linked'), pair(id, other, 'not_related'), itself]
  expect(await anna.outcomes(...ops)).toEqual(['applied', 'applied', 'not_valid'])
  const [row, ...more] = anna.rows.where(note_pairs, Sql`TRUE`)
  expect(row).toMatchObject({ id: pairId(id, other), kind: 'not_related' })
  expect(more).toEqual([])
})

test('refuses to change or delete other people’s notes', async () => {
  const ben = await openTestAccount(server)
  await anna.push(noteOp(id, { content: 'Mine', source: 'text' }))
  const ops = [noteOp(id, { content: 'Ha', contentBase: 'Mine' }), noteOp(id, {}, { op: 'delete' })]
  expect(await ben.outcomes(...ops)).toEqual(['not_found', 'not_allowed'])
  expect(anna.rows.find(notes, id)).toMatchObject({ content: 'Mine', deleted_at: null })
})
