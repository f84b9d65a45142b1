import type { Checklists } from '@fendles/core/tasks/checklists/checklistLines'
import { doneTodayFromRead } from '@fendles/core/tasks/lists/doneTasks'
import { buildTasksLists, type TasksLists } from '@fendles/core/tasks/lists/tasksLists'
import { useActiveTimezone } from '../../dates/useActiveTimezone'
import { useNow } from '../../dates/useNow'
import { useDoneToday, useOpenChecklists, useOpenTasks } from '../taskReads'
import { useIsOnTasksFendle } from './tasksFendle'

/** The days that lists of tasks tell of; they change at midnight. */
export function useTasksClock(): { now: Date; tz: string } {
  const tz = useActiveTimezone()
  return { now: new Date(useNow([], { midnightIn: tz })), tz }
}

type TasksTab = {
  /** Null until they are read. */
  lists: TasksLists | null
  checklists: Checklists | null
  isError: boolean
  refetch(): void
}

export function useTasksLists(): TasksTab {
  const { now, tz } = useTasksClock()
  const open = useOpenTasks()
  const doneToday = useDoneToday(now, tz)
  const checklists = useOpenChecklists()
  const onFendle = useIsOnTasksFendle()
  // What belongs to the rows is there soon after them. Without it, all would be drawn twice.
  const isWhole = [checklists, doneToday].every(({ isFetched, isError }) => isFetched || isError)
  const hasTasks = open.isFetched ? isWhole : open.data.length > 0
  const lists =
    hasTasks && onFendle.isFetched
      ? buildTasksLists({
          open: open.data.filter(onFendle.data),
          doneToday: doneTodayFromRead(doneToday.data, now, tz).filter(onFendle.data),
          now,
          tz,
          suggest: true,
        })
      : null
  const needed = [open, onFendle]
  return {
    lists,
    checklists: checklists.isFetched ? checklists.data : null,
    isError: needed.some(({ isError }) => isError),
    refetch: () => {
      for (const { refetch } of needed) refetch()
    },
  }
}
