import { shiftDay } from '../dates/dayKeys'
import { dayKeyInZone } from '../dates/zones'
import type { ThingId } from '../ids/recordId'
import { type DueFields, livedDayOf } from './livedDay'

/** Days from `start` up to, but not including, `end`. Null means no limit. */
export type DayWindow = { start: string | null; end: string | null }

/** The local day of a task with a fixed time zone can differ from its stored day by up to two days. */
const PINNED_REACH_DAYS = 2

/** Widens the window, because a task with a fixed time zone can be stored under a day outside of it. */
export function dayWindowBounds({ start, end }: DayWindow): DayWindow {
  return {
    start: start && shiftDay(start, -PINNED_REACH_DAYS),
    end: end && shiftDay(end, PINNED_REACH_DAYS),
  }
}

function livedDayInWindow(task: DueFields, window: DayWindow, zone: string): boolean {
  return isInWindow(livedKey(task, zone), window)
}

type DoneTask = DueFields & { stateAt?: string | null; parentTaskId?: ThingId | null }

/**
 * The day on which a task was completed, or its due date if the time of completion is unknown.
 * Always null for a checklist line without a due date.
 */
export function doneTaskDay(task: DoneTask, zone: string): string | null {
  const dueKey = livedKey(task, zone)
  if (task.parentTaskId && dueKey === null) return null
  const finished = Date.parse(task.stateAt ?? '')
  return Number.isNaN(finished) ? dueKey : dayKeyInZone(finished, zone)
}

export function doneDayInWindow(task: DoneTask, window: DayWindow, zone: string): boolean {
  return isInWindow(doneTaskDay(task, zone), window)
}

/** Removes tasks with a fixed time zone that are outside the window. Queries read a wider range for them. */
export function filterToWindow<Task extends DueFields>(
  tasks: readonly Task[],
  window: DayWindow,
  zone: string,
): Task[] {
  return tasks.filter((task) => !task.dueZone || livedDayInWindow(task, window, zone))
}

function livedKey(task: DueFields, zone: string): string | null {
  return livedDayOf(task, zone)?.key ?? null
}

function isInWindow(dayKey: string | null, { start, end }: DayWindow): boolean {
  if (dayKey === null) return false
  return (start === null || dayKey >= start) && (end === null || dayKey < end)
}
