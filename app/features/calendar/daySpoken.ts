import { yearOfMonth } from '@fendles/core/dates/dayKeys'
import { clockWording, dayDateLabel, spokenDayWording } from '@fendles/core/dates/dayWording'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { count } from '@fendles/core/wording/count'
import type { CalendarDay, DayTask, DayThing, MissingData } from './calendarDays'
import { isDone } from './calendarDays'
import { eventTimeWording } from './eventTimeWording'

type Spoken = {
  todayKey: string
  zone: string
  /** How many of the day's events and tasks to read out. The others are only counted. */
  shown: number
}

/** What a screen reader reads for a day. */
export function daySpoken(day: CalendarDay, { todayKey, zone, shown }: Spoken): string {
  const wordingOf = (thing: DayThing) => thingSpoken(thing, { day: day.day, todayKey, zone })
  const listed = day.things.slice(0, shown)
  const unlisted = day.things.slice(shown)
  const done = listed.filter(isDoneThing)
  const notes = countUnlessZero(day.savedNotes, 'note')
  const unknown = unknownWording(day.unknown)
  const date = dateSpoken(day.day, todayKey)

  // Only past days list completed tasks, after everything else. So if one is listed, all unlisted ones are completed too.
  if (done.length > 0) {
    const open = listed.filter((thing) => !isDoneThing(thing)).map(wordingOf)
    const others = unlisted.filter(isDoneThing).length
    return sentences([
      date,
      open.length > 0 ? open.join('; ') : unknown.length === 0 && 'No events',
      startWithCapital(unknown.join('; ')),
      `Done: ${[...done.map(wordingOf), ...andMore(others)].join('; ')}`,
      notes,
    ])
  }
  const doneCount = day.doneUnlisted > 0 && `${day.doneUnlisted} done`
  const about = [doneCount, notes, ...unknown].filter((part) => part !== false && part !== '')
  if (listed.length > 0) {
    return sentences([
      date,
      [...listed.map(wordingOf), ...andMore(unlisted.length), ...about].join('; '),
    ])
  }
  return sentences([[date, ...(about.length > 0 ? about : ['no events or tasks'])].join(', ')])
}

function sentences(parts: (string | false)[]): string {
  return [...parts, 'Open the day'].filter(Boolean).join('. ')
}

function dateSpoken(day: string, todayKey: string): string {
  if (day === todayKey) return `${dayDateLabel(day)}, today`
  const year = yearOfMonth(day)
  return year === yearOfMonth(todayKey) ? dayDateLabel(day) : `${dayDateLabel(day)} ${year}`
}

function isDoneThing(thing: DayThing): thing is DayTask {
  return thing.kind === 'task' && isDone(thing)
}

function thingSpoken(thing: DayThing, on: { day: string; todayKey: string; zone: string }): string {
  if (thing.kind === 'event') {
    const time = eventTimeWording(thing.event, on.day, on.zone)
    // Screen readers skip the dash.
    return time === null ? thing.event.name : `${thing.event.name} ${time.replace('–', ' to ')}`
  }
  const { task, isOverdue, dueOn, dueTime } = thing
  if (isOverdue) {
    const since = spokenDayWording(dueOn, on.todayKey)
    return since === null ? `${task.text}, overdue` : `${task.text}, overdue since ${since}`
  }
  const time = dueTime && clockWording(dueTime)
  return time ? `${task.text} ${time}` : task.text
}

function unknownWording({ failed, loading }: MissingData): string[] {
  return [
    ...(failed ? [`couldn’t load ${failed}`] : []),
    ...(loading ? [`${loading} not loaded yet`] : []),
  ]
}

function andMore(more: number): string[] {
  return more > 0 ? [`and ${more} more`] : []
}

export function countUnlessZero(n: number, noun: string): string {
  return n === 0 ? '' : count(n, noun)
}
