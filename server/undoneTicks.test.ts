/*
 * Checks that undoing a completed list takes back just what completing it changed, at several
 * points in the exchange between a device and the server. The phone's pushes go through
 * `slowFetch`, where one-time hooks can hold a request or its answer, so an undo can be written at
 * a chosen stage. The tablet belongs to the same person and shows what the server passes on. All
 * cases share one note, so each has to bring it back to `OPEN` before the next begins.
 */
import { checklistForNewNote } from '@fendles/client/writes/checklists/typedLines'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { completeTask, undoTaskStateChanges } from '@fendles/client/writes/tasks/taskActions'
import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer, type TestPerson, type TestServer } from './testServer'

/**
 * Leeks starts out ticked, so an undo that reopened the whole list instead of what the tick
 * changed would show up.
 */
const TEXT = '## Market\n- [x] Leeks\n- [ ] Lemons\n- [ ] Fish\n\n## Home\n- [ ] Sweep'

let server: TestServer
let anna: TestPerson
let phone: TestDevice
let tablet: TestDevice

/** What to do before the phone's next push is sent, and after the server has answered. */
let onPush: { before?(): Promise<void>; after?(): Promise<void> } = {}

/**
 * Takes the hooks and clears them before the first await, so they affect a single push. Retries
 * and the push that carries the undo go straight through.
 */
const slowFetch: typeof fetch = async (input, init) => {
  if (!String(input).endsWith(paths.sync.push)) return fetch(input, init)
  const { before, after } = onPush
  onPush = {}
  await before?.()
  const answer = await fetch(input, init)
  await after?.()
  return answer
}

beforeAll(async () => {
  server = await startTestServer()
  anna = await server.person('anna')
  phone = await openTestDevice(server, { ...anna, fetch: slowFetch }, 'undo-phone')
  tablet = await openTestDevice(server, anna, 'undo-tablet')
  for (const device of [phone, tablet]) device.connect()
  const { id } = await phone.write(makeNote, { content: TEXT })
  await phone.write(checklistForNewNote, id)
  const hasArrived = async () => expect(await stateOf(tablet)).toEqual(OPEN)
  await vi.waitFor(hasArrived, { timeout: 60_000 })
})
afterAll(async () => {
  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
})

/**
 * Until the note has arrived, `text` is undefined, so the comparison with `OPEN` fails and the
 * polling goes on.
 */
async function stateOf({ db }: TestDevice) {
  const done = await db.getAll<{ name: string }>(
    Sql`SELECT name FROM entities WHERE state = 'done' AND deleted_at IS NULL ORDER BY name`,
  )
  const note = await db.get<{ content: string }>(Sql`SELECT content FROM items`)
  return { done: done.map(({ name }) => name), text: note?.content }
}
const OPEN = { done: ['Leeks'], text: TEXT }

async function idOf(name: string): Promise<ThingId> {
  const task = await phone.db.get<{ id: ThingId }>(Sql`SELECT id FROM entities WHERE name = ?`, [
    name,
  ])
  if (!task) throw new Error(`There is no task ${name}.`)
  return task.id
}

type Undo = () => Promise<void>

/**
 * Each function gets `tick`, which ticks the list and resolves to its undo, and decides when both
 * run.
 */
const MOMENTS: Record<string, (tick: () => Promise<Undo>) => Promise<void>> = {
  // Offline, the tick and its undo are both written before the phone connects again.
  async 'before the tick is sent'(tick) {
    await phone.disconnect()
    await (await tick())()
    phone.connect()
  },
  async 'while the tick is being sent'(tick) {
    const undone = Promise.withResolvers<void>()
    const sending = Promise.withResolvers<void>()
    // Set before ticking, because the push may start at once. The request waits here until the
    // undo has been written.
    onPush.before = () => {
      sending.resolve()
      return undone.promise
    }
    const undo = await tick()
    await sending.promise
    await undo()
    undone.resolve()
  },
  async 'while the server’s answer is on its way'(tick) {
    const undone = Promise.withResolvers<void>()
    const answered = Promise.withResolvers<void>()
    // By now the server has handled the push, but the phone doesn't know it until `undone`
    // resolves.
    onPush.after = () => {
      answered.resolve()
      return undone.promise
    }
    const undo = await tick()
    await answered.promise
    await undo()
    undone.resolve()
  },
  async 'if the server’s answer gets lost'(tick) {
    const undone = Promise.withResolvers<void>()
    const answered = Promise.withResolvers<void>()
    // The phone sees a failed request, although the server has already answered it.
    onPush.after = async () => {
      answered.resolve()
      await undone.promise
      throw new TypeError('The connection broke.')
    }
    const undo = await tick()
    await answered.promise
    await undo()
    undone.resolve()
  },
  async 'right after the server has answered'(tick) {
    const undo = await tick()
    await expect.poll(phone.unsent, { interval: 1 }).toEqual([])
    await undo()
  },
  async 'after another device has received the tick'(tick) {
    const undo = await tick()
    await expect.poll(() => stateOf(tablet)).not.toEqual(OPEN)
    await undo()
  },
}

test.each(Object.entries(MOMENTS))('ticking a list can be undone %s', async (_moment, during) => {
  // The note's text with "[x] Lemons" may not have reached the server when "Market" is ticked.
  const earlier = await phone.write(completeTask, await idOf('Lemons'))
  const list = await idOf('Market')
  await during(async () => {
    const ticked = await phone.write(completeTask, list)
    return () => phone.write(undoTaskStateChanges, ticked)
  })
  // Only the undone tick of the list is gone. The earlier tick of Lemons has to survive.
  const expected = { done: ['Leeks', 'Lemons'], text: TEXT.replace('[ ] Lemons', '[x] Lemons') }
  expect(await stateOf(phone)).toEqual(expected)
  await expect.poll(() => stateOf(tablet)).toEqual(expected)
  await expect.poll(phone.unsent).toEqual([])
  // Undoes the tick of Lemons too, which restores `OPEN` for the next case.
  await phone.write(undoTaskStateChanges, earlier)
  await expect.poll(() => stateOf(tablet)).toEqual(OPEN)
  await expect.poll(phone.unsent).toEqual([])
  expect(await phone.db.getAll(Sql`SELECT * FROM refused_writes`)).toEqual([])
})
