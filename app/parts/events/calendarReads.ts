import {
  calendarConnectionsOf,
  calendarConnectionsRead,
} from '@fendles/client/reads/events/calendarConnections'
import {
  type EventReadRow,
  eventFromRead,
  eventWithSeriesRead,
  type StoredEvent,
} from '@fendles/client/reads/events/eventReads'
import { eventsInRangeRead } from '@fendles/client/reads/events/eventsInRange'
import type { Read } from '@fendles/client/reads/makeRead'
import { type NoteRowText, savedNoteRowsRead } from '@fendles/client/reads/notes/noteLists'
import { type PackedRows, unpackRows } from '@fendles/client/reads/packedRead'
import { doneOnDaysRead, openTasksOnDaysRead } from '@fendles/client/reads/tasks/taskReads'
import { shiftDay } from '@fendles/core/dates/dayKeys'
import type { DayRange } from '@fendles/core/dates/dayRange'
import { zonedDayRangeUtc } from '@fendles/core/dates/zones'
import { filterToWindow } from '@fendles/core/tasks/dayWindow'
import { tasksDoneOnDays } from '@fendles/core/tasks/lists/doneTasks'
import { type TaskReadRow, type TaskRow, taskRowFromRead } from '@fendles/core/tasks/taskRow'
import { useActiveTimezone } from '../../base/dates/useActiveTimezone'
import { useMoment } from '../../base/dates/useMoment'
import { cacheByRows } from '../../base/library/cacheByRows'
import { combineReads } from '../../base/library/combineReads'
import { useLatest } from '../../base/library/useLatest'
import { type ReadResult, useRead } from '../../base/library/useRead'
import { useEveryFendle } from '../sharing/everyFendle'
import { useHeldWhileTicking } from '../tasks/freshTicks'
import { type EventsInRange, eventsInRange, repeats } from './calendarEvents'
import { type EventAddress, type EventOnPage, eventOnPage } from './eventOnPage'
import { useRepeatEngine } from './useRepeatEngine'

// While a new range is loading, the `…InRange` hooks use the rows of the previous one, and `isFetched` is false.

export function useEventsInRange({ from, to }: DayRange): ReadResult<EventsInRange> {
  const zone = useActiveTimezone()
  const read = useRead(eventsInRangeRead({ from, to }), storedEvents)
  const rows = useLatest(read)
  const repeat = useRepeatEngine(rows.some(repeats))
  const surroundings = useEventSurroundings()
  const { fendles, connections } = surroundings
  const request = { range: { from, to }, zone, engine: repeat.engine, fendles, connections }
  return { data: eventsInRange(rows, request), ...combineReads(read, surroundings, repeat) }
}

/** Null while loading, and if the event can't be found. */
export function useEvent({
  eventId,
  occurrenceId,
  at,
}: EventAddress): ReadResult<EventOnPage | null> {
  const { now, zone } = useMoment()
  const read = useRead(eventWithSeriesRead(eventId), eventsFromRead)
  const repeat = useRepeatEngine(read.data.some(repeats))
  const surroundings = useEventSurroundings()
  const { fendles, connections } = surroundings
  const request = {
    address: { eventId, occurrenceId, at },
    now,
    zone,
    engine: repeat.engine,
    fendles,
    connections,
  }
  return { data: eventOnPage(read.data, request), ...combineReads(read, surroundings, repeat) }
}

const eventsFromRead = (rows: EventReadRow[]) => rows.map(eventFromRead)

function useEventSurroundings() {
  const fendles = useEveryFendle()
  const connections = useRead(calendarConnectionsRead(), calendarConnectionsOf)
  return {
    fendles: fendles.data,
    connections: connections.data,
    ...combineReads(fendles, connections),
  }
}

/** Cached, so that the calendar opens faster: `readMonthAhead` has already unpacked these rows. */
export const storedEvents = cacheByRows((packed: PackedRows<EventReadRow>[]): StoredEvent[] =>
  unpackRows(packed).map(eventFromRead),
)

/** Open tasks due in this range and tasks completed in it, unsorted. */
export function useTasksInRange({ from, to }: DayRange): ReadResult<TaskRow[]> {
  const zone = useActiveTimezone()
  const open = useRead(openTasksRead({ from, to }))
  const done = useRead(doneTasksRead({ from, to }, zone))
  const openRows = useLatest(open)
  const doneRows = useLatest(done)
  const tasks = tasksOnDays({ from, to }, { openRows, doneRows, zone })
  return { data: useHeldWhileTicking(tasks), ...combineReads(open, done) }
}

const windowOf = ({ from, to }: DayRange) => ({ start: from, end: shiftDay(to, 1) })

const openTasksRead = (days: DayRange) => openTasksOnDaysRead(windowOf(days))

const doneTasksRead = ({ from, to }: DayRange, zone: string) =>
  doneOnDaysRead(from, shiftDay(to, 1), zone)

export function readsOfTasks(days: DayRange, zone: string): Read<unknown>[] {
  return [openTasksRead(days), doneTasksRead(days, zone)]
}

type TasksRead = Record<'openRows' | 'doneRows', readonly TaskReadRow[]> & { zone: string }

function tasksOnDays(days: DayRange, { openRows, doneRows, zone }: TasksRead): TaskRow[] {
  const { start, end } = windowOf(days)
  const open = filterToWindow(openRows.map(taskRowFromRead), { start, end }, zone)
  return [...open, ...tasksDoneOnDays(doneRows, start, end, zone)]
}

/** Newest first. */
export function useSavedNotesInRange({ from, to }: DayRange): ReadResult<NoteRowText[]> {
  const zone = useActiveTimezone()
  const { start } = zonedDayRangeUtc(from, zone)
  const { end } = zonedDayRangeUtc(to, zone)
  const read = useRead(savedNoteRowsRead({ start, end }))
  return { ...read, data: useLatest(read) }
}
