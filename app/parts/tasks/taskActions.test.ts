import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { addTask } from '@fendles/client/writes/checklists/typedTask'
import { writeDeviceState } from '@fendles/client/writes/deviceState'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { getMessageSnapshot } from '../../base/frame/appMessage'
import { useTickTask } from './taskActions'

/** Where it is Monday already, while phones elsewhere are still in Sunday. */
const ZONE = 'Pacific/Kiritimati'

const open = vi.hoisted((): { client?: LibraryClient } => ({}))
vi.mock('@fendles/design/motion/haptics')
vi.mock('../../base/library/useClient', () => ({ useClient: () => open.client }))
vi.mock('../../base/dates/useActiveTimezone', () => ({ activeTimezone: () => ZONE }))

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-01T12:00:00Z') })
  open.client = await openTestClient()
})
afterAll(async () => {
  vi.useRealTimers()
  await open.client?.close()
})

test("a task comes again by the account's day, wherever the phone is", async () => {
  const { client } = open
  if (!client) throw new Error('No library.')
  await writeDeviceState(client.db, client.userId, 'tz_report', `{"timezone":"${ZONE}"}`)
  const { taskId } = await client.write(addTask, {
    name: 'Water the plants',
    day: { dueOn: '2026-03-01', dueTime: null, dueZone: null },
    recurrence: 'FREQ=DAILY',
    zone: ZONE,
    fendles: [],
  })
  const task = { id: taskId, parentTaskId: null }
  await useTickTask()({ task, done: true, taskName: 'Water the plants', leaves: true })
  expect(getMessageSnapshot()?.text).toBe('Done · comes again tomorrow')
})
