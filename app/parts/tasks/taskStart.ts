import type { FendleId } from '@fendles/core/ids/recordId'
import type { TaskListId } from '@fendles/core/tasks/lists/taskClasses'
import { type MovePreset, presetDay } from '@fendles/core/tasks/taskMove'

/** Which tasks show where a new one is written: it is to land among them. */
export type TaskStart = { list: TaskListId | null; fendleId: FendleId | null }

const NOWHERE: TaskStart = { list: null, fendleId: null }

const days: Record<TaskListId, MovePreset | null> = {
  today: 'today',
  upcoming: 'tomorrow',
  noDate: null,
}

let inFront = NOWHERE

export function taskStartNow(): TaskStart {
  return inFront
}

/** Gives the way to take that back. */
export function startTasksFrom(start: TaskStart): () => void {
  inFront = start
  return () => {
    if (inFront === start) inFront = NOWHERE
  }
}

/** The day of a new task whose words name none. */
export function startingDay({ list }: TaskStart, now: Date, zone: string): string | null {
  const preset = list && days[list]
  return preset && presetDay(preset, now, zone)
}
