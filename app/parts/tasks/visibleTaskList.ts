import type { FendleId } from '@fendles/core/ids/recordId'
import type { TaskListId } from '@fendles/core/tasks/lists/taskClasses'
import { type MovePreset, presetDay } from '@fendles/core/tasks/taskMove'

/** The task list on screen. By default, new tasks are added to it. */
export type VisibleTaskList = { list: TaskListId | null; fendleId: FendleId | null }

const NO_LIST: VisibleTaskList = { list: null, fendleId: null }

const days: Record<TaskListId, MovePreset | null> = {
  today: 'today',
  upcoming: 'tomorrow',
  noDate: null,
}

let visibleList = NO_LIST

export function getVisibleTaskList(): VisibleTaskList {
  return visibleList
}

export function setVisibleTaskList(list: VisibleTaskList): () => void {
  visibleList = list
  return () => {
    if (visibleList === list) visibleList = NO_LIST
  }
}

export function defaultDueDay({ list }: VisibleTaskList, now: Date, zone: string): string | null {
  const preset = list && days[list]
  return preset && presetDay(preset, now, zone)
}
