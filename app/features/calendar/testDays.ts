import type { DayRange } from '@fendles/core/dates/dayRange'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { bucketEventsByDay } from '@fendles/core/events/eventDays'
import { eventTimesOf } from '@fendles/core/events/eventTimes'
import { idFrom } from '@fendles/core/ids/recordId'
import { tasksByCalendarDay } from '@fendles/core/tasks/calendarDay'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { taskRow } from '@fendles/core/tasks/testTaskRow'
import { type CalendarDays, calendarDays, type MissingData } from './calendarDays'

export const ZONE = 'Europe/Berlin'

/** `when` is "2026-12-24 to 2026-12-26" for an all-day event, or "2026-12-24T21:00 to 2026-12-25T02:00" in UTC. */
export function event(name: string, when: string): CalendarEvent {
  const [start = '', end = start] = when.split(' to ')
  const isTimed = start.includes('T')
  const times = isTimed
    ? eventTimesOf({ startsAt: `${start}:00.000Z`, endsAt: `${end}:00.000Z` }, ZONE)
    : eventTimesOf({ allDay: true, day: start, lastDay: end }, ZONE)
  if (times?.startsAt == null) throw new Error(`"${when}" is not a valid time.`)
  return {
    ...times,
    id: idFrom(name),
    name,
    startsAt: times.startsAt,
    fendle: null,
    colour: null,
    from: null,
    placeId: null,
    placeName: null,
    noteIds: [],
    repeat: null,
  }
}

export function task(text: string, dueOn: string, more: Partial<TaskRow> = {}): TaskRow {
  return taskRow(text, { dueOn, ...more })
}

type Contents = {
  todayKey?: string
  events?: CalendarEvent[]
  tasks?: TaskRow[]
  savedNotes?: Record<string, number>
  unknown?: MissingData
  loaded?: DayRange
}

export function daysWith({ todayKey = '2026-12-24', ...contents }: Contents): CalendarDays {
  const { events = [], tasks = [], savedNotes = {} } = contents
  return calendarDays({
    todayKey,
    events: bucketEventsByDay(events, '2026-01-01', '2027-12-31', ZONE),
    tasks: tasksByCalendarDay(tasks, todayKey, ZONE),
    savedNotes: new Map(Object.entries(savedNotes)),
    unknown: contents.unknown ?? { loading: '', failed: '' },
    loaded: contents.loaded ?? { from: '', to: '' },
    waitsForPhone: () => false,
  })
}
