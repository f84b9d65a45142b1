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
import { tasksDoneToday } from '@fendles/core/tasks/lists/doneTasks'
import {
  buildTasksLists,
  buildTodayBeginning,
  type TasksLists,
  tasksWithFinalPosition,
} from '@fendles/core/tasks/lists/tasksLists'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { useState } from 'react'
import { useIsOnTasksFendle, useTasksFendleIds } from './tasksFendle'

export function useTasksClock(): { now: Date; zone: string } {
  const zone = useActiveTimezone()
  return { now: useToday(zone), zone }
}

type TasksTab = {
  /**
   * All lists. Until all tasks have been read, only the beginning of today's list or null, because
   * reading thousands of tasks takes a while.
   */
  lists: TasksLists | Pick<TasksLists, 'today'> | null
  checklists: Checklists | null
  /** The lists without the filter by fendle. Missing until all tasks have been read. */
  wholeLists?(): TasksLists
  isError: boolean
  refetch(): void
}

export function useTasksLists(): TasksTab {
  const { now, zone } = useTasksClock()
  const beginning = useTodayBeginning()
  const open = useOpenTasks()
  const doneToday = useDoneToday(now, zone)
  const hasDone = useHasDone(useTasksFendleIds())
  const checklists = useOpenChecklists()
  const onFendle = useIsOnTasksFendle()
  // Wait for everything that the lists show besides open tasks. Otherwise all rows would be drawn twice.
  const isWhole = [checklists, doneToday, hasDone].every(
    ({ isFetched, isError }) => isFetched || isError,
  )
  // When the library has been downloaded for the first time, everything is read again. Lists that are already visible
  // stay meanwhile.
  const [wereShown, setWereShown] = useState(false)
  const isReady = open.isFetched ? isWhole || wereShown : open.data.length > 0
  if (isReady && !wereShown) setWereShown(true)
  const needed = [open, onFendle]
  const isError = needed.some((read) => read.isError)
  const refetch = () => {
    for (const read of needed) read.refetch()
  }
  if (!isReady || !onFendle.isFetched) {
    // After an error, don't show only the first tasks, because they would look like the complete list.
    return { ...beginning, ...(isError && { lists: null }), isError, refetch }
  }
  const listsWith = (isShown: (task: TaskRow) => boolean) =>
    buildTasksLists({
      open: open.data.filter(isShown),
      doneToday: tasksDoneToday(doneToday.data, now, zone).filter(isShown),
      hasDone: hasDone.data,
      now,
      zone,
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
  const { now, zone } = useTasksClock()
  const first = useFirstDueTasks(now, zone)
  const checklists = useChecklistsOf(first.data)
  const onFendle = useIsOnTasksFendle()
  const isRead = [first, checklists, onFendle].every(({ isFetched }) => isFetched)
  const options = { limit: FIRST_TASKS, checklists: checklists.data }
  const tasks = isRead ? tasksWithFinalPosition(first.data, options).filter(onFendle.data) : []
  const today = buildTodayBeginning(tasks, now, zone)
  return { lists: today && { today }, checklists: checklists.data }
}
