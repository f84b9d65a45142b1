import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { type CountDay, taskCountDay } from '@fendles/core/tasks/countDay'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { compareTexts } from '@fendles/core/values/compareTexts'

/** An event or a task, as the month and the timeline show them. */
export type DayThing =
  | { kind: 'event'; key: string; event: CalendarEvent }
  | ({ kind: 'task'; key: string; task: TaskRow } & CountDay)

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

export type UnknownLayers = { loading: readonly string[]; failed: readonly string[] }

export type DaysRead = {
  zone: string
  todayKey: string
  events: ReadonlyMap<string, readonly CalendarEvent[]>
  /** By the day on which each counts. */
  tasks: ReadonlyMap<string, readonly TaskRow[]>
  /** How many were saved on each day that has any. */
  savedNotes: ReadonlyMap<string, number>
  /** Of every day. */
  unknown: UnknownLayers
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
  const { zone, todayKey, events, savedNotes, unknown, waitsForPhone } = read
  const counted = (read.tasks.get(day) ?? []).flatMap((task): DayTask[] => {
    const count = taskCountDay(task, todayKey, zone)
    return count ? [{ kind: 'task', key: `task:${task.id}`, task, ...count }] : []
  })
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
      ? { ...unknown, loading: [...unknown.loading, 'Apple Calendar'] }
      : unknown,
  }
}

export function isDone({ task }: DayTask): boolean {
  return task.state === 'done'
}

/** Late ones first, the oldest day before the others; then by time, and those without one last. */
function byUrgency(a: DayTask, b: DayTask): number {
  return (
    Number(b.isLate) - Number(a.isLate) ||
    compareTexts(a.dueOn, b.dueOn) ||
    compareTexts(a.dueTime ?? '~', b.dueTime ?? '~') ||
    compareTexts(a.task.id, b.task.id)
  )
}

function byDoneTime(a: DayTask, b: DayTask): number {
  return (
    compareTexts(a.task.stateAt ?? '~', b.task.stateAt ?? '~') || compareTexts(a.task.id, b.task.id)
  )
}
