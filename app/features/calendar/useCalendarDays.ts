import { type SavedTime, savedNoteTimesRead } from '@fendles/client/reads/noteLists'
import { type PackedRows, unpackRows } from '@fendles/client/reads/packedRead'
import type { DayRange } from '@fendles/core/dates/dayRange'
import { dayKeyInZone, zonedDayRangeUtc } from '@fendles/core/dates/zones'
import { tasksByCountDay } from '@fendles/core/tasks/countDay'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useActiveTimezone } from '../../base/dates/useActiveTimezone'
import { useLatest } from '../../base/library/useLatest'
import { type ReadResult, useRead } from '../../base/library/useRead'
import { useEventsInRange, useOverdueTasks, useTasksInRange } from '../../parts/events/eventReads'
import { useWaitsForPhone } from '../../parts/phone-calendar/phoneCalendarState'
import { type CalendarDays, calendarDays } from './calendarDays'

type Read = {
  days: CalendarDays
  /** That is all they hold. */
  isFetched: boolean
  isError: boolean
  readAgain(): void
}

/** What the days of a range hold. While others are read, what is known of them shows. */
export function useCalendarDays(range: DayRange, todayKey: string): Read {
  const zone = useActiveTimezone()
  const events = useEventsInRange(range)
  const tasks = useTasksInRange(range)
  const late = useOverdueTasks()
  const savedNotes = useSavedNoteCounts(range)
  // Apart from the rest, which changes more often: a library can have thousands of late ones.
  const tasksByDay = tasksByCountDay([...tasks.data, ...late.data], todayKey, zone)
  const reads: [string, ReadResult<unknown>][] = [
    ['events', events],
    ['tasks', tasks],
    ['overdue tasks', late],
    ['notes', savedNotes],
  ]
  const isReading = reads.some(([, { isFetched, isError }]) => !isFetched && !isError)
  const takesLong = useReadWait(isReading)
  const layers = (has: (read: ReadResult<unknown>) => boolean) =>
    reads.filter(([, read]) => has(read)).map(([name]) => name)
  const failed = layers(({ isError }) => isError)
  const loading = takesLong ? layers(({ isFetched, isError }) => !isFetched && !isError) : []
  return {
    days: calendarDays({
      zone,
      todayKey,
      events: events.data.byDay,
      tasks: tasksByDay,
      savedNotes: savedNotes.data,
      unknown: { failed, loading },
      waitsForPhone: useWaitsForPhone(),
    }),
    isFetched: reads.every(([, read]) => read.isFetched),
    isError: failed.length > 0,
    readAgain() {
      for (const [, read] of reads) if (read.isError) read.refetch()
    },
  }
}

/** How many notes were saved on each day that has any. */
export function useSavedNoteCounts({
  from,
  to,
}: DayRange): ReadResult<ReadonlyMap<string, number>> {
  const zone = useActiveTimezone()
  const { start } = zonedDayRangeUtc(from, zone)
  const { end } = zonedDayRangeUtc(to, zone)
  const read = useRead(savedNoteTimesRead({ start, end }))
  return { ...read, data: countByDay(useLatest(read), zone) }
}

function countByDay(rows: readonly PackedRows<SavedTime>[], zone: string): Map<string, number> {
  const counts = new Map<string, number>()
  for (const { savedAt } of unpackRows(rows)) {
    const day = dayKeyInZone(savedAt, zone)
    counts.set(day, (counts.get(day) ?? 0) + 1)
  }
  return counts
}
