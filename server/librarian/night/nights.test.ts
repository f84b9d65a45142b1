/*
 * Checks when the next pass is due and whether a missed one is made up for. The first test gives
 * `nextNight` fixed instants and zones, so the current time plays no part. The second makes the
 * waiting job overdue around a restart of the test server and then counts the passes on record.
 * Its steps build on each other, because each count includes the passes before it.
 */
import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { RUN_KINDS } from '@fendles/core/wire/agentRuns'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, expect, test } from 'vitest'
import { noteOp, openTestAccount } from '../../operations/testAccount'
import { accountRows } from '../../storage/accountRows'
import { openDatabase } from '../../storage/database'
import { agent_runs } from '../../storage/serverTables'
import { startTestServer } from '../../testServer'
import { unfinishedRuns } from '../runs/agentRuns'
import { nextNight } from './nights'

const server = await startTestServer()
afterAll(() => server.stop())

// The expected instants are in UTC. Stockholm is one hour ahead in winter, so three in the morning
// is 02:00 there; once the clocks have changed it is two hours ahead, which gives 01:00. At
// exactly three, the next day is expected.
test.each([
  [
    'half past one in the morning',
    '2026-03-02T00:30:00Z',
    'Europe/Stockholm',
    '2026-03-02T02:00:00Z',
  ],
  [
    'exactly three in the morning',
    '2026-03-02T02:00:00Z',
    'Europe/Stockholm',
    '2026-03-03T02:00:00Z',
  ],
  ['the last day of a month', '2026-03-31T23:00:00Z', 'UTC', '2026-04-01T03:00:00Z'],
  [
    'the day before clocks change',
    '2026-03-28T12:00:00Z',
    'Europe/Stockholm',
    '2026-03-29T01:00:00Z',
  ],
  ['evening in Tokyo', '2026-03-02T12:00:00Z', 'Asia/Tokyo', '2026-03-02T18:00:00Z'],
])('schedules the next pass for three in the morning when it is %s', (_when, now, zone, next) => {
  expect(new Date(nextNight(Date.parse(now), zone)).toISOString()).toBe(next.replace('Z', '.000Z'))
})

test('makes up for a missed night only if the Librarian is turned on and notes have changed since its last pass', async () => {
  const anna = await openTestAccount(server)
  await anna.allowAi()
  /**
   * Restarts the server as if it had been off during the night. Returns how many passes there have
   * been so far.
   */
  async function missNight(): Promise<number> {
    await server.restart(() => {
      const db = openDatabase(server.folder)
      // A due time of 1 is long past, so the job is overdue when the server is back.
      db.prepare(Sql`UPDATE jobs SET due = 1 WHERE kind = 'wait_for_night'`).run()
      db.close()
    })
    const { db } = server.context
    const rows = accountRows(db, anna.userId)
    const planned = db.prepare(
      Sql`SELECT due FROM jobs WHERE kind = 'wait_for_night' AND account = ?`,
    )
    // `beginNight` plans the next night before it decides about a pass, so a due time in the
    // future shows that the overdue job was taken up. Without this wait, an empty list of
    // unfinished runs could also mean that nothing has begun.
    await expect.poll(() => Number(planned.get(anna.userId)?.due)).toBeGreaterThan(Date.now())
    const open = () => unfinishedRuns(rows, RUN_KINDS.pass)
    await expect.poll(open).toEqual([])
    return rows.where(agent_runs, Sql`"kind" = ?`, RUN_KINDS.pass).length
  }
  expect(await missNight()).toBe(1)
  expect(await missNight()).toBe(1)
  const write = () => anna.push(noteOp(newId(), { content: 'Plums', source: 'text' }))
  await write()
  expect(await missNight()).toBe(2)

  const nightsOff = { method: 'PATCH', body: { librarianEnabled: false } }
  await anna.ask(paths.me.person, nightsOff)
  await write()
  // There is a new note, but `beginNight` returns early while `librarianEnabled` is false, so the
  // count stays at 2.
  expect(await missNight()).toBe(2)
})
