import { minuteRangeWording } from '@fendles/app/base/dates/whenWording'
import { dayMinuteAt, MINUTES_PER_DAY, minuteOfClock } from '@fendles/core/dates/dayMinutes'
import { dayKeyWording } from '@fendles/core/dates/dayWording'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { eventFirstDay, eventLastDay } from '@fendles/core/events/eventDays'
import type { EventTimes } from '@fendles/core/events/eventTimes'
import type { ThingId } from '@fendles/core/ids/recordId'
import { calendarDayOfTask, type TaskOnDay } from '@fendles/core/tasks/calendarDay'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { compareNames } from '@fendles/core/values/compareNames'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { eventSpoken, eventSubLine } from '@fendles/core/wording/event'
import { byDoneTime, byUrgency } from '../dayTaskOrder'
import { eventTimeWording, lastsADay } from '../eventTimeWording'
import type { Minutes } from './quietHours'

/** A row above the hours: an all-day event, an overdue task, or a task that is due without a time. */
export type BandRow =
  | { kind: 'event'; event: CalendarEvent }
  | {
      kind: 'task'
      task: TaskRow
      dueOn: string
      /** When an overdue task was due, such as "Sat". Null for other tasks. */
      late: string | null
    }

export type DayBlock = DayPart & { event: CalendarEvent; subLine: string; spokenLabel: string }

export type DayChip = { task: TaskRow; dueOn: string; minute: number }

export type DayPage = {
  band: BandRow[]
  blocks: DayBlock[]
  chips: DayChip[]
  done: TaskRow[]
}

type DayContents = {
  day: string
  todayKey: string
  zone: string
  events: readonly CalendarEvent[]
  /** May include tasks that don't belong on this page. They are ignored. */
  tasks: readonly TaskRow[]
  /** Tasks that were ticked on this page. They stay on it, even if completing them moves them to another day. */
  tickedHere: ReadonlySet<ThingId>
}

export function buildDayPage(contents: DayContents): DayPage {
  const { day, zone, events } = contents
  const tasks = tasksOnDay(contents)
  const open = tasks.filter(({ task }) => task.state === 'open').sort(byUrgency)
  const [late, due] = [
    open.filter(({ isOverdue }) => isOverdue),
    open.filter(({ isOverdue }) => !isOverdue),
  ]
  return {
    band: [
      ...late.map((one) => taskInBand(one, contents.todayKey)),
      ...events
        .filter(({ allDay }) => allDay)
        .sort((a, b) => compareNames(a.name, b.name) || compareTexts(a.id, b.id))
        .map((event) => ({ kind: 'event' as const, event })),
      ...due
        .filter(({ dueTime }) => dueTime === null)
        .map((one) => taskInBand(one, contents.todayKey)),
    ],
    blocks: events.filter(({ allDay }) => !allDay).flatMap((event) => blockOf(event, day, zone)),
    chips: due.flatMap(chipOf),
    done: tasks
      .filter(({ task }) => task.state === 'done')
      .sort(byDoneTime)
      .map(({ task }) => task),
  }
}

function tasksOnDay({ day, todayKey, zone, tasks, tickedHere }: DayContents): TaskOnDay[] {
  const byId = new Map(tasks.map((task) => [task.id, task]))
  return [...byId.values()].flatMap((task) => {
    const counted = calendarDayOfTask(task, todayKey, zone)
    const staysHere = task.state === 'done' && tickedHere.has(task.id)
    return counted && (staysHere || counted.day === day) ? [{ ...counted, task }] : []
  })
}

function taskInBand({ task, dueOn, isOverdue }: TaskOnDay, todayKey: string): BandRow {
  return { kind: 'task', task, dueOn, late: isOverdue ? dayKeyWording(dueOn, todayKey) : null }
}

function blockOf(event: CalendarEvent, day: string, zone: string): DayBlock[] {
  const part = dayPartOf(event, day, zone)
  if (part === null) return []
  const where = eventSubLine(event)
  return [
    {
      ...part,
      event,
      subLine: [where?.text, part.time].filter(Boolean).join(' · '),
      spokenLabel: eventSpoken(event.name, where, part.time),
    },
  ]
}

function chipOf({ task, dueOn, dueTime }: TaskOnDay): DayChip[] {
  if (dueTime === null) return []
  return [{ task, dueOn, minute: minuteOfClock(dueTime) }]
}

/** The part of a day that an event with a time takes up. An event without an end has no length. */
type DayPart = Minutes & {
  continuesFromPrevious: boolean
  continuesToNext: boolean
  /** The event's start and end. If it lasts a day or longer, only the part on this day. */
  time: string | null
}

/** Null if the event isn't on this day. */
function dayPartOf(
  event: EventTimes & { startsAt: string },
  day: string,
  zone: string,
): DayPart | null {
  const firstDay = eventFirstDay(event, zone)
  const lastDay = eventLastDay(event, zone)
  if (firstDay === null || lastDay === null || day < firstDay || day > lastDay) return null
  const start = dayMinuteAt(event.startsAt, zone).minute
  const end = endMinute(event, lastDay, zone)
  const continuesFromPrevious = day > firstDay
  const continuesToNext = day < lastDay
  const from = continuesFromPrevious ? 0 : start
  return {
    from,
    // When the clocks go back, an event can end at an earlier clock time than it began.
    to: continuesToNext ? MINUTES_PER_DAY : Math.max(from, end ?? from),
    continuesFromPrevious,
    continuesToNext,
    time: lastsADay(event) ? eventTimeWording(event, day, zone) : minuteRangeWording(start, end),
  }
}

function endMinute(
  { startsAt, endsAt }: EventTimes & { startsAt: string },
  lastDay: string,
  zone: string,
): number | null {
  if (endsAt === null || Date.parse(endsAt) <= Date.parse(startsAt)) return null
  const end = dayMinuteAt(endsAt, zone)
  // Midnight counts as the end of the day before it.
  return end.day > lastDay ? MINUTES_PER_DAY : end.minute
}
