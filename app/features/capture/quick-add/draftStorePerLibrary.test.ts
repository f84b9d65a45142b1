import { timedSpan } from '@fendles/app/base/dates/whenSpan'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { unfinishedEventStore } from '@fendles/client/writes/events/unfinishedEventStore'
import { unfinishedTaskStore } from '@fendles/client/writes/notes/unfinishedTaskStore'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { newId } from '@fendles/core/ids/recordId'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { EMPTY_EVENT } from './event/eventDraft'
import { eventDraftStore } from './event/eventDraftStore'
import { EMPTY_DRAFT, readDraft } from './task/taskDraft'
import { taskDraftStore } from './task/taskDraftStore'

vi.mock('@fendles/app/base/frame/appLog')

let client: LibraryClient
beforeEach(async () => {
  client = await openTestClient()
})
afterEach(() => client.close())

test('forgets the picked time if the event’s text is deleted or was never typed', () => {
  const event = eventDraftStore(client)
  const picked = { span: timedSpan('2024-05-04', 1140), over: '' }
  event.change({ ...EMPTY_EVENT, picked })
  event.type('Haircut')
  expect(event.get()).toMatchObject({ text: 'Haircut', picked })
  expect(event.leave()).toBe(true)
  expect(event.get()).toMatchObject({ text: 'Haircut', picked })
  event.type('')
  expect(event.get()).toEqual(EMPTY_EVENT)

  event.change({ ...EMPTY_EVENT, picked })
  expect(event.leave()).toBe(false)
  expect(event.get()).toEqual(EMPTY_EVENT)
})

test('puts a task on the fendle where the person began to type it', () => {
  const task = taskDraftStore(client)
  const [home, garden] = [{ fendleId: null }, { fendleId: newId() }]
  task.type('Buy', home)
  task.type('Buy a ring', garden)
  expect(task.get()).toMatchObject({ text: 'Buy a ring', ...home })
  task.type('', garden)
  task.type('Water', garden)
  expect(task.get()).toMatchObject({ text: 'Water', ...garden })
})

test('counts “tomorrow” from when it was typed, even if the rest is typed the next day', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-28T12:00:00Z') })
  const task = taskDraftStore(client)
  task.type('Call Ana tomorrow')
  vi.setSystemTime(new Date('2026-12-29T12:00:00Z'))
  task.type('Call Ana tomorrow at 9 about the party')
  await expect
    .poll(() => unfinishedTaskStore.read(client.db))
    .toMatchObject({ text: 'Call Ana tomorrow at 9 about the party' })
  const stored = (await unfinishedTaskStore.read(client.db)) ?? EMPTY_DRAFT
  vi.useRealTimers()
  const context = { today: '2026-12-29', zone: 'UTC', startDay: null }
  expect(readDraft(stored, context).day.dueOn).toBe('2026-12-29')
})

test('puts a space between the text from last time and what was typed before it was read', async () => {
  const stored = { ...EMPTY_DRAFT, text: 'Call Ana on Friday', writtenAt: Date.now() }
  await client.write((ctx: WriteContext) => unfinishedTaskStore.save(ctx, stored))
  const task = taskDraftStore(client)
  task.type('Buy milk')
  await expect.poll(() => task.get().text).toBe('Call Ana on Friday Buy milk')
})

test('doesn’t store an event as unfinished again after it has been saved', async () => {
  const event = eventDraftStore(client)
  // Makes `removeStored` wait, and behind it the delayed write that stores the typed text.
  const slowWrite = client.write(() => new Promise((resolve) => setTimeout(resolve, 200)))
  event.type('Haircut')
  event.take()
  await client.write((ctx: WriteContext) => event.removeStored(ctx))
  await slowWrite
  await client.write(async () => {})
  expect(await unfinishedEventStore.read(client.db)).toBeNull()
})

test('keeps a line that couldn’t be saved, even if the next one has been started', async () => {
  const task = taskDraftStore(client)
  task.type('Buy milk')
  const line = task.get()
  task.take()
  task.type('Call Ana')
  task.giveBack(line)
  expect(task.get().text).toBe('Buy milk Call Ana')
  await expect
    .poll(() => unfinishedTaskStore.read(client.db))
    .toMatchObject({ text: 'Buy milk Call Ana' })
})
