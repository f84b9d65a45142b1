import { useMoment } from '@fendles/app/base/dates/useMoment'
import {
  useEventsInRange,
  useSavedNotesInRange,
  useTasksInRange,
} from '@fendles/app/parts/events/calendarReads'
import { useWaitsForPhone } from '@fendles/app/parts/phone-calendar/phoneCalendarState'
import { useDueTasks } from '@fendles/app/parts/tasks/taskReads'
import { mondayOf, shiftDay } from '@fendles/core/dates/dayKeys'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useState } from 'react'

/** Reads the weeks around a day, so that the next days usually open immediately. */
export function useDaysAround(day: string, todayKey: string) {
  const monday = mondayOf(day)
  const weeks = { from: shiftDay(monday, -7), to: shiftDay(monday, 13) }
  const events = useEventsInRange(weeks)
  const tasks = useTasksInRange(weeks)
  const overdue = useDueTasks(useMoment())
  // A task ticked on another day's page stays visible there. It counts as completed today, so
  // today's tasks are needed too, even if today isn't in `weeks`.
  const today = useTasksInRange({ from: todayKey, to: todayKey })
  const notes = useSavedNotesInRange(weeks)
  const waitsForPhone = useWaitsForPhone()
  const needed = [events, tasks, overdue, today]
  const isFetched = needed.every((read) => read.isFetched)
  // Keep showing the current weeks while the next ones are read.
  const [wasRead, setWasRead] = useState(false)
  if (isFetched && !wasRead) setWasRead(true)
  const isError = [...needed, notes].some((read) => read.isError)
  const isRead = isFetched || wasRead
  const takesLong = useReadWait(!isRead && !isError)
  return {
    events: events.data.byDay,
    unreadable: events.data.unreadable,
    waitsForPhone,
    tasks: [...tasks.data, ...overdue.data, ...today.data],
    notes: notes.data,
    isRead,
    isError,
    takesLong,
    readAgain() {
      for (const read of [...needed, notes]) if (read.isError) read.refetch()
    },
  }
}

export type DaysAround = ReturnType<typeof useDaysAround>
