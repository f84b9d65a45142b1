import { openTestLibrary } from '@fendles/client/database/testLibrary'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import type { EventTimes } from '@fendles/core/events/eventTimes'
import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { createOperationRunner } from '../operations/createOperationRunner'
import { longMerges } from '../operations/merging/longMerges'
import { accountRows } from '../storage/accountRows'
import { startTestServer } from '../testServer'
import { choicesOf, expectedOccurrences, shownOccurrences } from './testSeries'
import { type Action, openSeriesDevice } from './testSeriesDevice'

/** Tests the same few rounds each time. Use `FENDLES_SERIES_ROUNDS=1000` to look for rare faults. */
const { FENDLES_SERIES_ROUNDS: rounds } = process.env
const ROUNDS = rounds ? { numRuns: Number(rounds) } : { numRuns: 15, seed: 1 }
const TEST_TIMEOUT_MS = 120_000 + ROUNDS.numRuns * 5000

type Series = EventTimes & { freq: string }
type Step = Action | { does: 'exchange' }

const timed = (freq: string, startsAt: string, timezone: string | null): Series => {
  const endsAt = new Date(Date.parse(startsAt) + 3_600_000).toISOString()
  return { freq, startsAt, endsAt, allDay: false, timezone }
}

/** Daylight saving time begins during each series. */
const anySeries = fc.constantFrom<Series[]>(
  timed('DAILY', '2026-03-26T18:00:00Z', 'Europe/Lisbon'),
  timed('DAILY', '2026-03-05T14:00:00Z', 'America/New_York'),
  timed('DAILY', '2026-03-26T18:00:00Z', null),
  { ...timed('DAILY', '2026-03-26T00:00:00Z', 'Europe/Lisbon'), endsAt: null, allDay: true },
  timed('WEEKLY', '2026-03-09T18:00:00Z', 'Europe/Lisbon'),
)

const anyStep = fc.record({
  onPhone: fc.boolean(),
  does: fc.constantFrom<Step['does'][]>(
    ...(['exchange', 'exchange', 'exchange', 'renameAll', 'moveAll', 'moveAll'] as const),
    ...(['rename', 'move', 'putBack', 'hide', 'unhide', 'undo', 'endAfter'] as const),
  ),
  nth: fc.nat(2),
  days: fc.constantFrom(-7, -1, 0, 1, 7),
  minutes: fc.constantFrom(0, 61, -95),
})

test('keeps the names and times of a series and its occurrences if two devices change it offline', {
  timeout: TEST_TIMEOUT_MS,
}, async () => {
  const server = await startTestServer()
  const { userId } = await server.person('anna')
  const runOperation = createOperationRunner(server.context)
  const stored = accountRows(server.context.db, userId)
  const theServer = {
    apply: (op: Parameters<typeof runOperation>[1]) =>
      expect(runOperation(userId, op, longMerges(userId).merge)).toMatchObject({
        result: 'applied',
      }),
    rowsOf: (id: string) => stored.where(things, Sql`? IN ("id", "occurrence_of")`, id),
  }
  const [phoneLibrary, tabletLibrary] = await Promise.all([
    openTestLibrary({ userId }),
    openTestLibrary({ userId }),
  ])
  async function playRound({ freq, ...times }: Series, steps: (Step & { onPhone: boolean })[]) {
    const seriesId = newId()
    const phone = openSeriesDevice(phoneLibrary, { seriesId, userId, zone: 'Europe/Lisbon' })
    const tablet = openSeriesDevice(tabletLibrary, { seriesId, userId, zone: 'America/New_York' })
    const repeatRule = `RRULE:FREQ=${freq};COUNT=6`
    const payload = { name: 'Choir', kind: 'event', ...times, repeatRule } as const
    await phone.write(({ queue }: WriteContext) =>
      queue({ entity: 'entity', entityId: seriesId, op: 'upsert', payload }),
    )
    for (const device of [phone, tablet]) await device.exchange(theServer, {})

    const choices = choicesOf(await phone.rows())
    for (const { onPhone, ...step } of steps) {
      const device = onPhone ? phone : tablet
      if (step.does === 'exchange') await device.exchange(theServer, choices)
      else await device.act(step)
    }
    for (const device of [phone, tablet, phone]) await device.exchange(theServer, choices)
    const rows = await phone.rows()
    expect(await tablet.rows()).toEqual(rows)
    expect(choicesOf(rows)).toEqual(choices)
    expect(shownOccurrences(rows)).toEqual(expectedOccurrences(rows, choices))
  }

  const manySteps = fc.array(anyStep, { minLength: 4, maxLength: 16 })
  await fc.assert(fc.asyncProperty(anySeries, manySteps, playRound), ROUNDS)

  await Promise.all([phoneLibrary.close(), tabletLibrary.close()])
  await server.stop()
})
