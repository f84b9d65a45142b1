import { shiftDay } from '../dates/dayKeys'
import { dayKeyInZone } from '../dates/zones'
import type { ThingId } from '../ids/recordId'
import { type DueFields, livedDayOf } from './livedDay'

/** Days from `start` up to, not including, `end`; null leaves that side open. */
export type DayWindow = { start: string | null; end: string | null }

/** A task pinned to a zone can be lived up to two days away from its stored day. */
const PINNED_REACH_DAYS = 2

/** The stored days at which a pinned task of the window can stand. */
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

/** The day a done task counts for. An undated checklist line counts for none of its own. */
export function doneTaskDay(task: DoneTask, zone: string): string | null {
  const dueKey = livedKey(task, zone)
  if (task.parentTaskId && dueKey === null) return null
  const finished = Date.parse(task.stateAt ?? '')
  return Number.isNaN(finished) ? dueKey : dayKeyInZone(finished, zone)
}

export function doneDayInWindow(task: DoneTask, window: DayWindow, zone: string): boolean {
  return isInWindow(doneTaskDay(task, zone), window)
}

/**
 * Trims the rows of a read by stored day, which takes pinned tasks from a wider window
 * and all others from the exact one.
 */
export function keepOnDays<Task extends DueFields>(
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
