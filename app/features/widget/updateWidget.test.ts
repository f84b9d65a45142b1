import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { addTask } from '@fendles/client/writes/checklists/typedTask'
import { completeTask } from '@fendles/client/writes/tasks/taskActions'
import { shiftDay } from '@fendles/core/dates/dayKeys'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { createListeners } from '@fendles/core/values/createListeners'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { WidgetDay } from '../../base/platform/widget/widgetPort'
import { updateWidget } from './updateWidget'

type System = { days: { from: Date; day: WidgetDay }[] | null; changeState(state: string): void }

const system = vi.hoisted((): System => ({ days: null, changeState: () => {} }))
vi.mock('../../base/platform/widget/widget', () => ({
  widget: {
    show: (days: { from: Date; day: WidgetDay }[]) => {
      system.days = days
    },
    clear: () => {
      system.days = null
    },
  },
}))
vi.mock('../../base/platform/widget/widgetKey', () => ({ getWidgetKey: async () => 'key' }))
vi.mock('react-native', () => ({
  AppState: {
    addEventListener: (_event: string, listener: System['changeState']) => {
      system.changeState = listener
      return { remove: () => {} }
    },
  },
}))

let client: LibraryClient
let isDownloaded = false
const statusChanges = createListeners()
beforeAll(async () => {
  client = await openTestClient()
  const { getSnapshot } = client.status
  vi.spyOn(client.status, 'getSnapshot').mockImplementation(() => ({
    ...getSnapshot(),
    firstLoadComplete: isDownloaded,
  }))
  vi.spyOn(client.status, 'subscribe').mockImplementation(statusChanges.subscribe)
})
afterAll(() => client.close())

const widgetTexts = () =>
  system.days?.map(({ day }) => [
    ...day.tasks.map(({ title, isLate }) => (isLate ? `${title}!` : title)),
    day.counts || day.emptyLine,
  ])

test('keeps the widget up to date, and clears it when the library is closed', async () => {
  const today = dayKeyInZone(Date.now(), 'UTC')
  const add = (name: string, dueOn: string) =>
    client.write(addTask, {
      name,
      day: { dueOn, dueTime: '17:00', dueZone: null },
      zone: 'UTC',
      fendles: [],
    })
  const call = await add('Call Ana', today)
  await add('Buy tea', shiftDay(today, 1))

  const stop = updateWidget(client)
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(system.days).toBeNull()
  isDownloaded = true
  statusChanges.tell()
  await expect.poll(widgetTexts).toEqual([
    ['Call Ana', '1 today'],
    // Tomorrow, “Call Ana” is overdue.
    ['Call Ana!', 'Buy tea', '1 overdue · 1 today'],
  ])
  expect(system.days?.[1]?.from.toISOString()).toBe(`${shiftDay(today, 1)}T00:00:00.000Z`)

  await client.write(completeTask, call.taskId)
  system.changeState('background')
  await expect.poll(widgetTexts).toEqual([['All done for today'], ['Buy tea', '1 today']])
  stop()
  expect(system.days).toBeNull()
})
