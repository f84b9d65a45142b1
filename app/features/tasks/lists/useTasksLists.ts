import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useToday } from '@fendles/app/base/dates/useToday'
import {
  FIRST_TASKS,
  useChecklistsOf,
  useDoneToday,
  useFirstDueTasks,
  useHasDone,
  useOpenChecklists,
  useOpenTasks,
} from '@fendles/app/parts/tasks/taskReads'
import type { Checklists } from '@fendles/core/tasks/checklists/checklistLines'
import { doneTodayFromRead } from '@fendles/core/tasks/lists/doneTasks'
import {
  buildTasksLists,
  buildTodayBeginning,
  settledTasks,
  type TasksLists,
} from '@fendles/core/tasks/lists/tasksLists'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { useState } from 'react'
import { useIsOnTasksFendle, useTasksFendleIds } from './tasksFendle'

/** The days that lists of tasks tell of; they change at midnight. */
export function useTasksClock(): { now: Date; tz: string } {
  const tz = useActiveTimezone()
  return { now: useToday(tz), tz }
}

type TasksTab = {
  /** Null until they are read. With thousands of tasks, the first of today are there long before. */
  lists: TasksLists | Pick<TasksLists, 'today'> | null
  checklists: Checklists | null
  /** The same lists with the tasks of all fendles, once they are read. */
  wholeLists?(): TasksLists
  isError: boolean
  refetch(): void
}

export function useTasksLists(): TasksTab {
  const { now, tz } = useTasksClock()
  const beginning = useTodayBeginning()
  const open = useOpenTasks()
  const doneToday = useDoneToday(now, tz)
  const hasDone = useHasDone(useTasksFendleIds())
  const checklists = useOpenChecklists()
  const onFendle = useIsOnTasksFendle()
  // What belongs to the rows is there soon after them. Without it, all would be drawn twice.
  const isWhole = [checklists, doneToday, hasDone].every(
    ({ isFetched, isError }) => isFetched || isError,
  )
  // Lists that were there while the first copy came stay, though the rest is read anew at its end.
  const [wereThere, setWereThere] = useState(false)
  const hasTasks = open.isFetched ? isWhole || wereThere : open.data.length > 0
  if (hasTasks && !wereThere) setWereThere(true)
  const needed = [open, onFendle]
  const isError = needed.some((read) => read.isError)
  const refetch = () => {
    for (const read of needed) read.refetch()
  }
  if (!hasTasks || !onFendle.isFetched) {
    // Without the rest, the beginning would pass for all there is.
    return { ...beginning, ...(isError && { lists: null }), isError, refetch }
  }
  const listsWith = (isShown: (task: TaskRow) => boolean) =>
    buildTasksLists({
      open: open.data.filter(isShown),
      doneToday: doneTodayFromRead(doneToday.data, now, tz).filter(isShown),
      hasDone: hasDone.data,
      now,
      tz,
      suggest: true,
    })
  return {
    lists: listsWith(onFendle.data),
    checklists: checklists.isFetched ? checklists.data : null,
    wholeLists: () => listsWith(() => true),
    isError,
    refetch,
  }
}

function useTodayBeginning(): Pick<TasksTab, 'lists' | 'checklists'> {
  const { now, tz } = useTasksClock()
  const first = useFirstDueTasks(now, tz)
  const checklists = useChecklistsOf(first.data)
  const onFendle = useIsOnTasksFendle()
  const isRead = [first, checklists, onFendle].every(({ isFetched }) => isFetched)
  const known = { limit: FIRST_TASKS, checklists: checklists.data }
  const tasks = isRead ? settledTasks(first.data, known).filter(onFendle.data) : []
  const today = buildTodayBeginning(tasks, now, tz)
  return { lists: today && { today }, checklists: checklists.data }
}
