import type { FendleId } from '@fendles/core/ids/recordId'
import type { TaskListId } from '@fendles/core/tasks/lists/taskClasses'
import { type MovePreset, presetDay } from '@fendles/core/tasks/taskMove'

/** The list on screen when a new task is created, so that the task appears in it. */
export type TaskStart = { list: TaskListId | null; fendleId: FendleId | null }

const NOWHERE: TaskStart = { list: null, fendleId: null }

const days: Record<TaskListId, MovePreset | null> = {
  today: 'today',
  upcoming: 'tomorrow',
  noDate: null,
}

let visibleStart = NOWHERE

export function taskStartNow(): TaskStart {
  return visibleStart
}

/** Sets the list in which new tasks appear. Returns a function that resets it. */
export function startTasksFrom(start: TaskStart): () => void {
  visibleStart = start
  return () => {
    if (visibleStart === start) visibleStart = NOWHERE
  }
}

/** The due date of a new task if its text contains none. */
export function startingDay({ list }: TaskStart, now: Date, zone: string): string | null {
  const preset = list && days[list]
  return preset && presetDay(preset, now, zone)
}
