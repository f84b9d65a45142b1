import { NoteConnection } from '@fendles/client/note-text/liveNotes'
import { isoNow } from '@fendles/core/dates/rowTime'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { note_doc_downloads } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { note_people_actions } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import { paths } from '@fendles/core/wire/paths'
import { HocuspocusProviderWebsocket } from '@hocuspocus/provider'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import * as Y from 'yjs'
import { noteOp, thingOp } from '../operations/testAccount'
import { openSharers, type Sharer } from '../sharing/testSharers'
import { startTestServer, type TestServer } from '../testServer'
import { base64, openTestWriter } from './testWriter'
import { updateChecklistTasks } from './updateChecklistTasks'

let server: TestServer
let nora: Sharer
let elias: Sharer
let mia: Sharer
let id: NoteId
const closing: (() => void)[] = []

beforeEach(async () => {
  server = await startTestServer()
  ;({ nora, elias, mia } = await openSharers(server))
  id = await nora.note('Milk')
})
afterEach(async () => {
  for (const close of closing.splice(0)) close()
  await server.stop()
})

const note = () => ({ kind: 'note', id }) as const

test('lets editors write and readers read, and refuses people who were removed', async () => {
  await nora.share(note(), elias)
  await elias.answer()
  await nora.share(note(), mia, 'reader')
  await mia.answer()
  const [owner, editor, reader] = [nora, elias, mia].map(({ ask }) => openTestWriter(ask, id))
  if (!owner || !editor || !reader) throw new Error('There should be three writers.')
  for (const writer of [owner, editor, reader]) expect(await writer.exchange()).toBe('ok')

  editor.write(4, ' and tea')
  owner.write(0, 'Oat ')
  for (const writer of [editor, owner, editor, reader]) expect(await writer.exchange()).toBe('ok')
  const all = [owner, editor, reader].map(({ text }) => text())
  expect(all).toEqual(Array(3).fill('Oat Milk and tea'))
  await expect.poll(() => elias.sees()).toEqual({ 'Oat Milk and tea': 'editor' })

  reader.write(0, 'My ')
  const update = () => base64(Y.encodeStateAsUpdate(reader.document))
  expect(await reader.send({ update: update() })).toMatchObject({ code: 'read_only' })

  await nora.end(note(), elias)
  editor.write(0, 'Late ')
  expect(await editor.exchange()).toBe('refused')
  expect(await editor.send()).toMatchObject({ code: 'access_revoked' })
  await owner.exchange()
  expect(owner.text()).toBe('Oat Milk and tea')

  // If the answer were "note_deleted", Mia's device would keep her text until the note is restored.
  await nora.push(noteOp(id, {}, { op: 'delete' }))
  expect(await reader.send({ update: update() })).toMatchObject({ code: 'access_revoked' })
})

test('shows a new member the note without words deleted earlier', async () => {
  const writer = openTestWriter(nora.ask, id)
  await writer.exchange()
  writer.write(4, ' for the surprise')
  await writer.exchange()
  const download = ({ rows }: Sharer) => {
    const document = new Y.Doc()
    const state = rows.find(note_doc_downloads, id)?.state
    if (state) Y.applyUpdate(document, Buffer.from(state, 'base64'))
    return document.getText('body').toString()
  }
  await expect.poll(() => download(nora)).toBe('Milk for the surprise')
  writer.document.getText('body').delete(4, 17)
  await writer.exchange()
  await nora.share(note(), elias)
  await elias.answer()
  expect([elias.sees(), download(elias)]).toEqual([{ Milk: 'editor' }, 'Milk'])
})

/** `listAfter` lets a member write in the note, and returns the owner's list with its updated state. */
async function openSharedList() {
  await nora.share(note(), elias)
  await elias.answer()
  const { document, exchange } = openTestWriter(elias.ask, id)
  await exchange()
  return {
    body: document.getText('body'),
    title: document.getText('title'),
    async listAfter(write: () => void) {
      write()
      await exchange()
      // On a busy machine, a long list takes several calls.
      while (!updateChecklistTasks(nora.rows, id, { now: isoNow() }));
      return nora.rows.where(things, Sql`"kind" = 'task' AND "parent_entity_id" IS NULL`)[0]
    },
  }
}

test('updates all tasks of a list when a member changes it, even if that takes several calls', async () => {
  id = await nora.note('# Trip\n- [ ] Map\n- [ ] Tent')
  await nora.share(note(), elias)
  await elias.answer()
  const writer = openTestWriter(elias.ask, id)
  await writer.exchange()
  async function updateTasks() {
    await writer.exchange()
    while (!updateChecklistTasks(nora.rows, id, { now: isoNow(), maxMs: 0 }));
  }
  writer.write(7, '- [ ] Rope\n')
  await updateTasks()
  const list = nora.rows.where(things, Sql`"name" = 'Trip'`)[0]
  const lines = nora.rows.where(things, Sql`"parent_entity_id" = ?`, list?.id ?? '')
  expect(lines.map(({ name }) => name).sort()).toEqual(['Map', 'Rope', 'Tent'])

  const body = writer.document.getText('body')
  body.delete(6, body.length - 6)
  await updateTasks()
  expect(nora.rows.where(things, Sql`"deleted_at" IS NULL`)).toEqual([])
})

test('restores a task when its deleted line returns, but not a duplicate merged into the task earlier', async () => {
  const { body, listAfter } = await openSharedList()
  const list = await listAfter(() => body.insert(0, '- [ ] Map\n- [ ] Tent\n'))
  const maps = () => nora.rows.where(things, Sql`"name" = 'Map' AND "deleted_at" IS NULL`)
  const taskId = maps()[0]?.id ?? ''
  // An earlier version of the app made another task for the same line.
  const duplicate = newId()
  const task = { name: 'Map', kind: 'task', dueOn: '2026-05-01', parentEntityId: list?.id }
  const link = { entityId: duplicate, ...anchorize(body.toString(), 6, 9) }
  await nora.push(thingOp(duplicate, task, { clientUpdatedAt: '2025-01-01T00:00:00Z' }), {
    entity: 'item_entity',
    entityId: id,
    payload: link,
  })
  await listAfter(() => {
    body.delete(3, 1)
    body.insert(3, 'x')
  })
  await nora.push(thingOp(taskId, { dueOn: '2026-05-02' }))
  await listAfter(() => body.delete(0, 10))
  // The task was done, but the line returns with an empty checkbox.
  await listAfter(() => body.insert(0, '- [ ] Map\n'))
  expect(maps()).toMatchObject([{ id: taskId, due_on: '2026-05-02', state: 'open' }])
})

test('completes and reopens the owner’s list when a member ticks and unticks its lines', async () => {
  const { body, listAfter } = await openSharedList()
  const mark = (line: string, sign: 'x' | ' ') => () => {
    const at = body.toString().indexOf(`] ${line}`)
    body.insert(at, sign)
    body.delete(at - 1, 1)
  }
  const addRope = () => body.insert(body.toString().indexOf('Milk'), '- [ ] Rope\n')
  const list = await listAfter(() => body.insert(0, 'Trip\n- [ ] Map\n- [ ] Tent\n'))
  const listId = list?.id ?? ''
  // The owner made this list from another task.
  const original = newId()
  await nora.push(thingOp(original, { name: 'Trip', kind: 'task', state: 'open' }))
  nora.rows.update(things, listId, { converted_from_id: original })
  const steps: [write: () => void, state: string][] = [
    [mark('Map', 'x'), 'open'],
    [mark('Tent', 'x'), 'done'],
    [mark('Map', ' '), 'open'],
    [mark('Map', 'x'), 'done'],
    [addRope, 'open'],
    // The remaining lines are ticked, but only ticking a line completes the list.
    [() => body.delete(body.toString().indexOf('- [ ] Rope'), 11), 'open'],
    [mark('Map', ' '), 'open'],
    [mark('Map', 'x'), 'done'],
    [addRope, 'open'],
  ]
  for (const [write, state] of steps) {
    await listAfter(write)
    const states = [listId, original].map((id) => nora.rows.find(things, id)?.state)
    expect(states).toEqual([state, state])
  }
})

test('creates a task when a member writes in an empty checklist line of the owner', async () => {
  id = await nora.note('- [ ] Milk\n- [ ] ')
  const { body, listAfter } = await openSharedList()
  await listAfter(() => body.insert(body.length, 'Eggs'))
  const lines = nora.rows.where(things, Sql`"kind" = 'task' AND "parent_entity_id" IS NOT NULL`)
  expect(lines.map(({ name }) => name).sort()).toEqual(['Eggs', 'Milk'])
})

test('gives a list without a heading the note’s title, unless the owner has named the list', async () => {
  const { body, title, listAfter } = await openSharedList()
  const list = await listAfter(() => body.insert(0, '- [ ] '))
  expect(list).toMatchObject({ name: 'Checklist' })
  expect(await listAfter(() => title.insert(0, 'Food'))).toMatchObject({ name: 'Food' })
  await nora.push(thingOp(list?.id ?? '', { name: 'Shop' }))
  expect(await listAfter(() => title.insert(0, 'More '))).toMatchObject({ name: 'Shop' })
})

test('doesn’t let members send text under the Yjs client id of another person', async () => {
  await nora.share(note(), elias)
  await elias.answer()
  await nora.share(note(), mia)
  await mia.answer()
  const [owner, editor] = [nora, elias].map(({ ask }) => openTestWriter(ask, id))
  if (!owner || !editor) throw new Error('There should be two writers.')
  for (const writer of [owner, editor]) {
    await writer.exchange()
    writer.write(0, 'Oat ')
    await writer.exchange()
  }

  const forger = openTestWriter(mia.ask, id)
  await forger.exchange()
  for (const { document } of [owner, editor]) {
    forger.document.clientID = document.clientID
    const copy = new Y.Doc()
    Y.applyUpdate(copy, Y.encodeStateAsUpdate(forger.document))
    copy.clientID = document.clientID
    copy.getText('body').insert(0, 'Forged ')
    const update = base64(Y.encodeStateAsUpdate(copy))
    expect(await forger.send({ update })).toMatchObject({ code: 'client_id_conflict' })
  }
  editor.write(0, 'Much ')
  await editor.exchange()
  await owner.exchange()
  expect(owner.text()).toBe('Much Oat Oat Milk')
})

test('a member can continue writing after another member has returned their text to a restored server', async () => {
  await nora.share(note(), elias)
  await elias.answer()
  await nora.share(note(), mia)
  await mia.answer()
  const writer = openTestWriter(elias.ask, id)
  const reader = openTestWriter(mia.ask, id)
  await writer.exchange()
  await reader.exchange()
  // The server has lost these words, but Mia's device had received them.
  writer.write(0, 'Oat ')
  Y.applyUpdate(reader.document, Y.encodeStateAsUpdate(writer.document))
  const update = base64(Y.encodeStateAsUpdate(reader.document))
  expect(await reader.send({ update, returnsLostText: true })).toMatchObject({ kind: 'ok' })

  writer.write(4, 'and rice ')
  expect(await writer.exchange()).toBe('ok')
  await reader.exchange()
  expect(reader.text()).toBe('Oat and rice Milk')
})

test('shows everybody in a note which words each person wrote or removed', async () => {
  await nora.share(note(), elias)
  await elias.answer()
  const [owner, editor] = [nora, elias].map(({ ask }) => openTestWriter(ask, id))
  if (!owner || !editor) throw new Error('There should be two writers.')
  await owner.exchange()
  owner.write(4, ' and tea')
  await owner.exchange()
  await editor.exchange()
  editor.write(0, 'Oat ')
  editor.document.getText('body').delete(8, 4)
  await editor.exchange()

  const actionOf = (reader: Sharer, writer: Sharer) =>
    reader.rows.find(note_people_actions, pairId(id, writer.userId))
  await expect.poll(() => actionOf(nora, elias)?.writer_ids).toBe(`[${editor.document.clientID}]`)
  await expect.poll(() => actionOf(elias, nora)?.writer_ids).toContain(owner.document.clientID)
  expect(actionOf(nora, nora)?.writer_ids).not.toContain(editor.document.clientID)
  const removed = Buffer.from(actionOf(nora, elias)?.removed ?? '', 'base64')
  const { ds, structs } = Y.decodeUpdate(removed)
  expect([structs, [...ds.clients.keys()]]).toEqual([[], [owner.document.clientID]])
  expect(mia.rows.where(note_people_actions, Sql`true`)).toEqual([])
})

const nameOf = ({ email }: Sharer) => email.split('@')[0]

/**
 * Connects a person's device to the note. `state` is what the device tells others about the person,
 * which can include a false name and id.
 */
function open({ getHeaders }: Sharer, state: object) {
  const url = `${server.url.replace('http', 'ws')}${paths.note.live}?device=${Math.random()}`
  const websocketProvider = new HocuspocusProviderWebsocket({ url, delay: 50, minDelay: 50 })
  const refusal = vi.fn()
  const news = vi.fn()
  const connection = new NoteConnection({
    websocketProvider,
    name: id,
    token: async () => ((await getHeaders()).authorization ?? '').replace('Bearer ', ''),
    sessionAwareness: true,
    onAuthenticationFailed: ({ reason }) => refusal(reason),
    onClose: ({ event }) => refusal(event.reason),
  })
  connection.onNews = news
  connection.attach()
  connection.awareness?.setLocalState(state)
  closing.push(() => {
    connection.destroy()
    websocketProvider.destroy()
  })
  const states = () => [...(connection.awareness?.getStates() ?? [])]
  return {
    refusal,
    news,
    others: () =>
      states().flatMap(([client, { userId, user }]) =>
        client === connection.document.clientID ? [] : [[userId, user]],
      ),
  }
}

test('shows people in a note to each other under their real names, until one is removed', async () => {
  await nora.share(note(), elias)
  await elias.answer()
  const color = '#2F5FD8'
  const hers = open(nora, { userId: 'x', user: { name: 'Elias', color } })
  // These colours contain CSS that would cover her page.
  const covering = { color: 'red; position: fixed; inset: 0', colorLight: 'red; font-size: 0' }
  const his = open(elias, { userId: nora.userId, user: { name: 'Nora', ...covering } })
  await expect.poll(hers.others).toEqual([[elias.userId, { name: nameOf(elias) }]])
  await expect.poll(his.others).toEqual([[nora.userId, { name: nameOf(nora), color }]])

  // Her device is also told when he writes.
  const writer = openTestWriter(elias.ask, id)
  await writer.exchange()
  writer.write(0, 'Oat ')
  await writer.exchange()
  await expect.poll(() => hers.news.mock.calls).toHaveLength(1)

  await nora.end(note(), elias)
  await expect.poll(() => his.refusal.mock.calls).toContainEqual(['forbidden'])
  await expect.poll(hers.others).toEqual([])
  expect(hers.refusal).not.toHaveBeenCalled()
})
