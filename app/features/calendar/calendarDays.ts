import type { DayRange } from '@fendles/core/dates/dayRange'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import type { TaskOnDay } from '@fendles/core/tasks/countDay'
import { byDoneTime, byUrgency } from './dayTaskOrder'

/** An event or a task, as the month and the timeline show them. */
export type DayThing =
  { kind: 'event'; key: string; event: CalendarEvent } | ({ kind: 'task'; key: string } & TaskOnDay)

export type DayTask = Extract<DayThing, { kind: 'task' }>

export type CalendarDay = {
  day: string
  /** What the day shows, the most important first. */
  things: readonly DayThing[]
  /** Tasks that were done, from today on: they are counted, but take no room. */
  doneUnlisted: number
  savedNotes: number
  /** What of the day isn't known yet, and what couldn't be read. */
  unknown: UnknownLayers
}

/** Their names, "events and tasks"; empty where there are none. */
export type UnknownLayers = { loading: string; failed: string }

export type DaysRead = {
  todayKey: string
  events: ReadonlyMap<string, readonly CalendarEvent[]>
  /** By the day on which each counts. */
  tasks: ReadonlyMap<string, readonly TaskOnDay[]>
  /** How many were saved on each day that has any. */
  savedNotes: ReadonlyMap<string, number>
  /** Holds for every day, except that nothing is loading for those in `loaded`. */
  unknown: UnknownLayers
  loaded: DayRange
  /** The phone's calendar hasn't been read for that day. */
  waitsForPhone(day: string): boolean
}

export type CalendarDays = (day: string) => CalendarDay

/** Gives each day its things, worked out when somebody looks at the day. */
export function calendarDays(read: DaysRead): CalendarDays {
  const known = new Map<string, CalendarDay>()
  return (day) => {
    const found = known.get(day) ?? calendarDay(day, read)
    known.set(day, found)
    return found
  }
}

function calendarDay(day: string, read: DaysRead): CalendarDay {
  const { todayKey, events, savedNotes, loaded, waitsForPhone } = read
  const isLoaded = loaded.from <= day && day <= loaded.to
  const unknown = isLoaded ? { ...read.unknown, loading: '' } : read.unknown
  const counted = (read.tasks.get(day) ?? []).map(
    (one): DayTask => ({ kind: 'task', key: `task:${one.task.id}`, ...one }),
  )
  const done = counted.filter(isDone)
  const isPast = day < todayKey
  return {
    day,
    things: [
      ...(events.get(day) ?? []).map((event) => ({
        kind: 'event' as const,
        key: `event:${day}:${event.id}`,
        event,
      })),
      ...counted.filter((one) => !isDone(one)).sort(byUrgency),
      ...(isPast ? done.sort(byDoneTime) : []),
    ],
    doneUnlisted: isPast ? 0 : done.length,
    savedNotes: savedNotes.get(day) ?? 0,
    unknown: waitsForPhone(day)
      ? { ...unknown, loading: namesTogether([unknown.loading, 'Apple Calendar']) }
      : unknown,
  }
}

export function namesTogether(names: readonly string[]): string {
  return names.filter(Boolean).join(' and ')
}

export function isDone({ task }: DayTask): boolean {
  return task.state === 'done'
}
