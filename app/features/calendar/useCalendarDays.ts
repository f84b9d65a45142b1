import type { Read } from '@fendles/client/reads/makeRead'
import { type SavedTime, savedNoteTimesRead } from '@fendles/client/reads/notes/noteLists'
import { type PackedRows, unpackRows } from '@fendles/client/reads/packedRead'
import type { DayRange } from '@fendles/core/dates/dayRange'
import { dayKeyInZone, zonedDayRangeUtc } from '@fendles/core/dates/zones'
import { tasksByCalendarDay } from '@fendles/core/tasks/calendarDay'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useState } from 'react'
import { useActiveTimezone } from '../../base/dates/useActiveTimezone'
import { useMoment } from '../../base/dates/useMoment'
import { useLatest } from '../../base/library/useLatest'
import { type ReadResult, useRead } from '../../base/library/useRead'
import { useEventsInRange, useTasksInRange } from '../../parts/events/calendarReads'
import { useWaitsForPhone } from '../../parts/phone-calendar/phoneCalendarState'
import { useDueTasks } from '../../parts/tasks/taskReads'
import { type CalendarDays, calendarDays, type DaysRead, joinNames } from './calendarDays'

type CalendarRead = {
  days: CalendarDays
  isFetched: boolean
  isError: boolean
  readAgain(): void
}

/** While a new range is being read, days that are already known stay visible. */
export function useCalendarDays(range: DayRange, todayKey: string): CalendarRead {
  const events = useEventsInRange(range)
  const { tasks, late, tasksByDay } = useTasksByDay(range, todayKey)
  const savedNotes = useSavedNoteCounts(range)
  const waitsForPhone = useWaitsForPhone()
  const reads = [events, tasks, late, savedNotes]
  // Until the tasks are read, messages say only "tasks", not "tasks and overdue tasks".
  const overdue = tasks.isFetched && { 'overdue tasks': late }
  const named = { events, tasks, ...overdue, notes: savedNotes }
  const underWay = namesOf(named, isUnderWay)
  const failed = namesOf(named, ({ isError }) => isError)
  const isFetched = reads.every((read) => read.isFetched)
  const loaded = useLoadedDays(range, isFetched)
  const days = useDays({
    todayKey,
    events: events.data.byDay,
    tasks: tasksByDay,
    savedNotes: savedNotes.data,
    failed,
    underWay,
    loaded,
    waitsForPhone,
  })
  return {
    days,
    isFetched,
    isError: failed !== '',
    readAgain() {
      for (const read of reads) if (read.isError) read.refetch()
    },
  }
}

type DaysInput = Omit<DaysRead, 'unknown'> & {
  /** What couldn't be read, such as "events and tasks". */
  failed: string
  underWay: string
}

/** The days that have been read. While a new range is being read, only the days that were also in the previous one. */
function useLoadedDays({ from, to }: DayRange, isFetched: boolean): DayRange {
  const [loaded, setLoaded] = useState<DayRange>({ from, to: '' })
  const next = isFetched
    ? { from, to }
    : {
        from: from > loaded.from ? from : loaded.from,
        to: to < loaded.to ? to : loaded.to,
      }
  if (next.from !== loaded.from || next.to !== loaded.to) setLoaded(next)
  return loaded
}

/** A separate hook, so that the React Compiler caches the result and the weeks aren't redrawn. */
function useDays(input: DaysInput): CalendarDays {
  const { todayKey, events, tasks, savedNotes, failed, underWay, loaded, waitsForPhone } = input
  const loading = useReadWait(underWay !== '') ? underWay : ''
  const unknown = { failed, loading }
  return calendarDays({ todayKey, events, tasks, savedNotes, unknown, loaded, waitsForPhone })
}

/**
 * A separate hook, so that the React Compiler caches the result. Sorting thousands of tasks into
 * days is slow.
 */
function useTasksByDay(range: DayRange, todayKey: string) {
  const moment = useMoment()
  const tasks = useTasksInRange(range)
  const late = useDueTasks(moment)
  const tasksByDay = tasksByCalendarDay([...tasks.data, ...late.data], todayKey, moment.zone)
  return { tasks, late, tasksByDay }
}

type AnyRead = ReadResult<unknown>

function isUnderWay({ isFetched, isError }: AnyRead): boolean {
  return !isFetched && !isError
}

function namesOf(reads: Record<string, AnyRead>, has: (read: AnyRead) => boolean): string {
  return joinNames(Object.entries(reads).map(([name, read]) => (has(read) ? name : '')))
}

function useSavedNoteCounts(days: DayRange): ReadResult<ReadonlyMap<string, number>> {
  const zone = useActiveTimezone()
  const read = useRead(savedTimesRead(days, zone))
  return { ...read, data: countByDay(useLatest(read), zone) }
}

export function savedTimesRead({ from, to }: DayRange, zone: string): Read<PackedRows<SavedTime>> {
  const { start } = zonedDayRangeUtc(from, zone)
  const { end } = zonedDayRangeUtc(to, zone)
  return savedNoteTimesRead({ start, end })
}

function countByDay(rows: readonly PackedRows<SavedTime>[], zone: string): Map<string, number> {
  const counts = new Map<string, number>()
  for (const { savedAt } of unpackRows(rows)) {
    const day = dayKeyInZone(savedAt, zone)
    counts.set(day, (counts.get(day) ?? 0) + 1)
  }
  return counts
}
