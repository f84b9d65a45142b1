import { newId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestServer, type TestServer } from '../testServer'
import { openTestAccount, thingOp } from './testAccount'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

test('changes to a series apply to its occurrences, except for fields they override', async () => {
  const { push, outcomes, rows } = await openTestAccount(server)
  const [series, moved, renamed] = [newId(), newId(), newId()]
  const event = { kind: 'event', allDay: false, timezone: 'Europe/Lisbon' }
  const ofSeries = { ...event, occurrenceOf: series }
  await push(
    thingOp(series, {
      ...event,
      name: 'Choir',
      startsAt: '2026-05-04T18:00:00Z',
      endsAt: '2026-05-04T19:00:00Z',
      repeatRule: 'RRULE:FREQ=WEEKLY;COUNT=4',
    }),
    thingOp(moved, {
      ...ofSeries,
      name: 'Choir',
      occurrenceStart: '2026-05-11T19:00:00',
      startsAt: '2026-05-12T10:00:00Z',
      endsAt: '2026-05-12T11:00:00Z',
      overridden: ['startsAt', 'endsAt', 'allDay', 'timezone'],
    }),
    thingOp(renamed, {
      ...ofSeries,
      name: 'Concert',
      occurrenceStart: '2026-05-18T19:00:00',
      startsAt: '2026-05-18T18:00:00Z',
      endsAt: '2026-05-18T19:00:00Z',
      overridden: ['name'],
    }),
  )
  expect(rows.find(things, series)?.repeat_until).toBe('2026-05-25T19:00:00.000000Z')

  const later = { startsAt: '2026-05-04T20:00:00Z', endsAt: '2026-05-04T21:30:00Z' }
  expect(await outcomes(thingOp(series, { name: 'Rehearsal', ...later }))).toEqual(['applied'])
  expect(rows.find(things, moved)).toMatchObject({
    name: 'Rehearsal',
    starts_at: '2026-05-12T10:00:00.000000Z',
  })
  expect(rows.find(things, renamed)).toMatchObject({
    name: 'Concert',
    starts_at: '2026-05-18T20:00:00.000000Z',
    ends_at: '2026-05-18T21:30:00.000000Z',
    occurrence_start: '2026-05-18T21:00:00',
  })
  expect(rows.find(things, series)?.repeat_until).toBe('2026-05-25T21:30:00.000000Z')

  await push(thingOp(series, { repeatRule: null }))
  expect(rows.find(things, series)?.repeat_until).toBeNull()
})

test('resets an occurrence to its series’ latest times, not to those the device knew', async () => {
  const { push, rows } = await openTestAccount(server)
  const [series, occurrence] = [newId(), newId()]
  const event = { kind: 'event', name: 'Choir', timezone: 'Europe/Lisbon' }
  const atTen = { startsAt: '2026-05-12T10:00:00Z', endsAt: '2026-05-12T11:00:00Z' }
  const overridden = ['startsAt', 'endsAt']
  const ofSeries = { occurrenceOf: series, occurrenceStart: '2026-05-11T19:00:00' }
  await push(
    thingOp(series, {
      ...event,
      startsAt: '2026-05-04T18:00:00Z',
      endsAt: '2026-05-04T19:00:00Z',
      repeatRule: 'RRULE:FREQ=WEEKLY',
    }),
    thingOp(occurrence, { ...event, ...ofSeries, ...atTen, overridden }),
    thingOp(series, { startsAt: '2026-05-05T18:00:00Z', endsAt: '2026-05-05T19:00:00Z' }),
  )
  // Sent by a device that doesn't know yet that the series has moved to Tuesdays.
  const asPlanned = { startsAt: '2026-05-11T18:00:00Z', endsAt: '2026-05-11T19:00:00Z' }
  await push(
    thingOp(occurrence, { ...asPlanned, overridden, replacesOverridden: overridden }),
    thingOp(occurrence, { overridden: [], replacesOverridden: overridden }),
  )
  const planned = { starts_at: '2026-05-12T18:00:00.000000Z', overridden: '[]' }
  expect(rows.find(things, occurrence)).toMatchObject(planned)

  await push(thingOp(occurrence, { ...atTen, overridden, replacesOverridden: overridden }))
  const changed = {
    starts_at: '2026-05-12T10:00:00.000000Z',
    overridden: JSON.stringify(overridden),
  }
  expect(rows.find(things, occurrence)).toMatchObject(changed)
})
