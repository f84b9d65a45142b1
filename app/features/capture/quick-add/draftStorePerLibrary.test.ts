import { timedSpan } from '@fendles/app/base/dates/whenSpan'
import { readLibraryFact, writeLibraryFact } from '@fendles/client/database/libraryFactTable'
import { TEST_USER } from '@fendles/client/database/testLibrary'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { restoreTyping } from '@fendles/client/library/restoreTyping'
import { openTestClient } from '@fendles/client/library/testClient'
import type { UnfinishedLineStore } from '@fendles/client/writes/notes/unfinishedLineStore'
import { unfinishedTaskStore } from '@fendles/client/writes/notes/unfinishedTaskStore'
import { readUnfinishedEdits, type UnfinishedEdit } from '@fendles/client/writes/unfinishedEdits'
import { newId } from '@fendles/core/ids/recordId'
import { NO_TASK_DAY } from '@fendles/core/tasks/taskDay'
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

const storedLine = async <Line>({ name, parse }: UnfinishedLineStore<Line>) =>
  parse(await readLibraryFact(client.db, name))
const added = (text: string): UnfinishedEdit => ({
  kind: 'added task',
  lineId: newId(),
  text,
  task: { day: NO_TASK_DAY, recurrence: null, zone: 'UTC', fendles: [] },
})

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
    .poll(() => storedLine(unfinishedTaskStore))
    .toMatchObject({ text: 'Call Ana tomorrow at 9 about the party' })
  const stored = (await storedLine(unfinishedTaskStore)) ?? EMPTY_DRAFT
  vi.useRealTimers()
  const context = { today: '2026-12-29', zone: 'UTC', startDay: null }
  expect(readDraft(stored, context).day.dueOn).toBe('2026-12-29')
})

test('puts a space between the text from last time and what was typed before it was read', async () => {
  const stored = { ...EMPTY_DRAFT, text: 'Call Ana on Friday', writtenAt: Date.now() }
  const { name, serialize } = unfinishedTaskStore
  await client.write(({ tx }) => writeLibraryFact(tx, name, serialize(stored) ?? ''))
  const task = taskDraftStore(client)
  task.type('Buy milk')
  await expect.poll(() => task.get().text).toBe('Call Ana on Friday Buy milk')
})

test('a task that is being saved is no longer a draft, and is saved at the next start if the app closes', async () => {
  const task = taskDraftStore(client)
  task.type('Call the landlord')
  task.take(added('Call the landlord'))
  task.type('Print the boarding pass')
  const backup = new Map(client.db.typingBackup.entries())
  await restoreTyping(client.db, {
    typingBackup: backup,
    userId: TEST_USER,
    onError: (_, error) => expect.fail(String(error)),
  })
  expect(await readUnfinishedEdits(client.db)).toMatchObject([{ text: 'Call the landlord' }])
  expect(await storedLine(unfinishedTaskStore)).toMatchObject({ text: 'Print the boarding pass' })
})

test('keeps a line that couldn’t be saved, even if the next one has been started', async () => {
  const task = taskDraftStore(client)
  task.type('Buy milk')
  const [line, edit] = [task.get(), added('Buy milk')]
  task.take(edit)
  task.type('Call Ana')
  task.giveBack(line, edit)
  expect(task.get().text).toBe('Buy milk Call Ana')
  await expect
    .poll(() => storedLine(unfinishedTaskStore))
    .toMatchObject({ text: 'Buy milk Call Ana' })
  await expect.poll(() => readUnfinishedEdits(client.db)).toEqual([])
})
