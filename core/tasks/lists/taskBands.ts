/*
 * Builds rows for open tasks, either divided into labelled sections or as one list. Both ways
 * share a row maker, which finds the task's day, picks its band from the distance to today, words
 * the day and attaches the checklist. Sorting happens before rows are made, and `arrangeOnCard`
 * then gets the rows of one section or of the whole list.
 */
import { dayNumberOf } from '../../dates/dayKeys'
import { dayKeyInZone, type Instant } from '../../dates/zones'
import { groupBy } from '../../values/groupBy'
import { remainder } from '../../values/remainder'
import { type Checklists, withChecklist } from '../checklists/checklistLines'
import { type LivedDay, livedDayOf } from '../livedDay'
import { rowDayWording, rowTimeWording } from '../rowDayWording'
import type { TaskRow } from '../taskRow'
import { arrangeOnCard } from './arrangeOnCard'
import { type CardRow, type ListRowKind, listRow } from './taskList'
import { sortByLivedDay } from './taskOrder'

/** In display order. */
const bands = {
  overdue: { label: 'Overdue', kind: 'overdue' },
  today: { label: 'Today', kind: 'today' },
  tomorrow: { label: 'Tomorrow', kind: 'upcoming' },
  thisWeek: { label: 'This week', kind: 'upcoming' },
  later: { label: 'Later', kind: 'upcoming' },
  noDate: { label: 'No date', kind: 'noDate' },
} as const satisfies Record<string, { label: string; kind: ListRowKind }>

type TaskBand = keyof typeof bands

type TaskSection = { band: TaskBand; label: string; entries: CardRow[] }

type Days = { checklists: Checklists | null; now: Instant; zone: string }

export function tasksByBand(tasks: readonly TaskRow[], days: Days): TaskSection[] {
  const rowOf = rowMaker(days, { underBand: true })
  const rows = groupBy(sortByLivedDay(tasks, days.zone).map(rowOf), ({ band }) => band)
  // Goes through `bands` rather than the groups, so the key order there decides the display order.
  // Bands without tasks are left out.
  return (Object.keys(bands) as TaskBand[]).flatMap((band) => {
    const ofBand = rows.get(band)
    const { label } = bands[band]
    return ofBand ? { band, label, entries: arrangeOnCard(ofBand.map(({ row }) => row)) } : []
  })
}

export function tasksByDay(tasks: readonly TaskRow[], days: Days): CardRow[] {
  return tasksAsGiven(sortByLivedDay(tasks, days.zone), days)
}

/**
 * Doesn't sort, so the caller decides the order that goes into `arrangeOnCard`.
 */
export function tasksAsGiven(tasks: readonly TaskRow[], days: Days): CardRow[] {
  const rowOf = rowMaker(days, { underBand: false })
  return arrangeOnCard(tasks.map((task) => rowOf(task).row))
}

function rowMaker({ checklists, now, zone }: Days, { underBand }: { underBand: boolean }) {
  const todayKey = dayKeyInZone(now, zone)
  return (task: TaskRow) => {
    const day = livedDayOf(task, zone)
    const band = bandOf(day, todayKey)
    // Only these two labels name a single day. Under "This week" or "Overdue", a row still has to
    // say which day it means.
    const isDayNamed = underBand && (band === 'today' || band === 'tomorrow')
    const right = day && (isDayNamed ? rowTimeWording(day) : rowDayWording(day, todayKey))
    const row = listRow(bands[band].kind, task, { dayKey: day?.key, right })
    return { band, row: withChecklist(row, checklists, { cardDay: null, todayKey, zone }) }
  }
}

/**
 * Works on whole day numbers, so a task due earlier today is still under Today. The checks run in
 * order: on a Sunday, the next day is Tomorrow even though it begins a new week.
 */
function bandOf(day: LivedDay | null, todayKey: string): TaskBand {
  if (day === null) return 'noDate'
  const today = dayNumberOf(todayKey)
  const ahead = day.index - today
  if (ahead < 0) return 'overdue'
  if (ahead === 0) return 'today'
  if (ahead === 1) return 'tomorrow'
  // Day 0, 1 January 1970, was a Thursday.
  const untilMonday = 7 - remainder(today + 3, 7)
  // On a Wednesday, `untilMonday` is 7 - 2 = 5: Sunday, 4 days ahead, is this week, and Monday, 5
  // days ahead, is later.
  return ahead < untilMonday ? 'thisWeek' : 'later'
}
