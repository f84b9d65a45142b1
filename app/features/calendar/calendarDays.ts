import type { DayRange } from '@fendles/core/dates/dayRange'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import type { TaskOnDay } from '@fendles/core/tasks/calendarDay'
import { byDoneTime, byUrgency } from './dayTaskOrder'

export type DayThing =
  { kind: 'event'; key: string; event: CalendarEvent } | ({ kind: 'task'; key: string } & TaskOnDay)

export type DayTask = Extract<DayThing, { kind: 'task' }>

export type CalendarDay = {
  day: string
  /** Most important first. */
  things: readonly DayThing[]
  /** The number of completed tasks that `things` leaves out. 0 for past days, where `things` includes them. */
  doneUnlisted: number
  savedNotes: number
  unknown: MissingData
}

/** What is still loading and what couldn't be read, such as "events and tasks". Empty texts if there is nothing. */
export type MissingData = { loading: string; failed: string }

export type DaysRead = {
  todayKey: string
  events: ReadonlyMap<string, readonly CalendarEvent[]>
  /** By the day under which each task is shown. */
  tasks: ReadonlyMap<string, readonly TaskOnDay[]>
  savedNotes: ReadonlyMap<string, number>
  /** What is missing on the days outside `loaded`. For days inside it, only `failed` applies. */
  unknown: MissingData
  loaded: DayRange
  /** Whether the phone's own calendar hasn't been read for that day yet. */
  waitsForPhone(day: string): boolean
}

export type CalendarDays = (day: string) => CalendarDay

export function calendarDays(read: DaysRead): CalendarDays {
  const computed = new Map<string, CalendarDay>()
  return (day) => {
    const contents = computed.get(day) ?? calendarDay(day, read)
    computed.set(day, contents)
    return contents
  }
}

function calendarDay(day: string, read: DaysRead): CalendarDay {
  const { todayKey, events, savedNotes, loaded, waitsForPhone } = read
  const isLoaded = loaded.from <= day && day <= loaded.to
  const unknown = isLoaded ? { ...read.unknown, loading: '' } : read.unknown
  const tasks = (read.tasks.get(day) ?? []).map(
    (one): DayTask => ({ kind: 'task', key: `task:${one.task.id}`, ...one }),
  )
  const done = tasks.filter(isDone)
  const isPast = day < todayKey
  return {
    day,
    things: [
      ...(events.get(day) ?? []).map((event) => ({
        kind: 'event' as const,
        key: `event:${day}:${event.id}`,
        event,
      })),
      ...tasks.filter((one) => !isDone(one)).sort(byUrgency),
      ...(isPast ? done.sort(byDoneTime) : []),
    ],
    doneUnlisted: isPast ? 0 : done.length,
    savedNotes: savedNotes.get(day) ?? 0,
    unknown: waitsForPhone(day)
      ? { ...unknown, loading: joinNames([unknown.loading, 'Apple Calendar']) }
      : unknown,
  }
}

export function joinNames(names: readonly string[]): string {
  return names.filter(Boolean).join(' and ')
}

export function isDone({ task }: DayTask): boolean {
  return task.state === 'done'
}
