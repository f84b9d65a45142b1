import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { addTask } from '@fendles/client/writes/checklists/typedTask'
import { stubDeviceZone } from '@fendles/core/dates/testZone'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { getMessageSnapshot } from '../../base/frame/appMessage'
import { useTickTask } from './taskActions'

/** In this time zone, noon on 1 March in UTC is already 2 March. */
const ZONE = 'Pacific/Kiritimati'

const open = vi.hoisted((): { client?: LibraryClient } => ({}))
vi.mock('@fendles/design/motion/haptics')
vi.mock('../../base/library/useClient', () => ({ useClient: () => open.client }))

beforeAll(async () => {
  stubDeviceZone(ZONE)
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-01T12:00:00Z') })
  open.client = await openTestClient()
})
afterAll(async () => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  await open.client?.close()
})

test("says in the person's time zone when a repeating task comes again", async () => {
  const { client } = open
  if (!client) throw new Error('No library.')
  const { taskId } = await client.write(addTask, {
    name: 'Water the plants',
    day: { dueOn: '2026-03-02', dueTime: null, dueZone: null },
    recurrence: 'FREQ=DAILY',
    zone: ZONE,
    fendles: [],
  })
  const text = 'Water the plants'
  const task = { id: taskId, parentTaskId: null, text }
  await useTickTask()({ task, done: true, taskName: text, leaves: true })
  expect(getMessageSnapshot()?.text).toBe('Done · comes again tomorrow')
})
