import { expect, test, vi } from 'vitest'
import { phoneCalendar } from './phoneCalendar.ios'

const occurrence = (day: string, changes: object = {}) => ({
  id: 'standup',
  calendarId: 'work',
  title: 'Standup',
  startDate: `${day}T09:00:00.000Z`,
  endDate: `${day}T09:15:00.000Z`,
  originalStartDate: `${day}T09:00:00.000Z`,
  notes: null,
  recurrenceRule: {},
  ...changes,
})
const first = occurrence('2026-12-29', {
  title: 'Farewell',
  startDate: '2026-12-31T15:00:00.000Z',
  endDate: '2026-12-31T17:00:00.000Z',
  isDetached: true,
})

const { updateEventAsync, update } = vi.hoisted(() => ({
  updateEventAsync: vi.fn(),
  update: vi.fn(),
}))
vi.mock('expo-calendar', () => ({
  ExpoCalendar: {
    get: async () => ({ listEvents: async () => [{ ...occurrence('2027-01-05'), update }] }),
  },
}))
vi.mock('expo-calendar/legacy', () => ({
  getEventAsync: async () => first,
  getEventsAsync: async () => [first, occurrence('2027-01-05')],
  updateEventAsync,
}))

test('changing a series ignores that someone has renamed and moved its first event', async () => {
  const series = await phoneCalendar?.findSeriesStart({ calendarId: 'work', id: 'standup' })
  const when = { startsAt: '2026-12-29T09:00:00.000Z', endsAt: '2026-12-29T09:15:00.000Z' }
  expect(series).toMatchObject({ title: 'Standup', when, originalStart: when.startsAt })
  if (series) await phoneCalendar?.updateEvent(series, { location: 'Room 1' }, 'this_and_later')
  expect(updateEventAsync.mock.lastCall?.[1]).toMatchObject({
    title: 'Standup',
    location: 'Room 1',
    notes: '',
  })
})

test('changing an event leaves its other details alone', async () => {
  const [startsAt, endsAt] = ['2027-01-05T09:00:00.000Z', '2027-01-05T09:15:00.000Z']
  const ref = {
    id: 'standup',
    calendarId: 'work',
    originalStart: startsAt,
    when: { startsAt, endsAt },
  }
  await phoneCalendar?.updateEvent(ref, { title: 'Review' }, 'this')
  expect(update).toHaveBeenCalledExactlyOnceWith({ title: 'Review' })
})
