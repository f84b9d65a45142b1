import { useGrowingRead } from '@fendles/app/base/library/useGrowingRead'
import { useLatest } from '@fendles/app/base/library/useLatest'
import { useRead } from '@fendles/app/base/library/useRead'
import { freshTicks, useHeldWhileTicking } from '@fendles/app/parts/tasks/freshTicks'
import {
  doneOnDaysRead,
  doneTaskCountRead,
  doneTasksRead,
  reopenedTasksRead,
} from '@fendles/client/reads/tasks/taskReads'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { type TaskRow, taskRowFromRead } from '@fendles/core/tasks/taskRow'
import { useState, useSyncExternalStore } from 'react'
import { useTasksFendleIds } from '../lists/tasksFendle'
import { useTasksClock } from '../lists/useTasksLists'
import { countBands, doneItems, recentDays } from './doneBands'

export function useDoneTasks() {
  const days = useTasksClock()
  const fendleIds = useTasksFendleIds()
  const { start, end } = recentDays(days)
  const recent = useRead(doneOnDaysRead(start, end, days.zone, { fendleIds, tasksOnly: true }))
  const total = useRead(doneTaskCountRead(fendleIds))
  const done = useGrowingRead((limit) => doneTasksRead(limit, fendleIds))
  const rows = useHeldWhileTicking(done.data)

  const counts = countBands(recent.data.map(taskRowFromRead), total.data[0]?.n ?? 0, days)
  const tasks = useWithReopened(rows.map(taskRowFromRead), fendleIds)
  return {
    items: doneItems(tasks, counts, days),
    isFetched: done.isFetched,
    isError: done.isError,
    refetch: done.refetch,
    hasMore: done.hasMore,
    readMore: done.readMore,
    readAll: done.readAll,
  }
}

/** Tasks that are reopened on this screen stay in the list, so that a mistake can be undone easily. */
function useWithReopened(done: TaskRow[], fendleIds: readonly FendleId[] | null): TaskRow[] {
  const ticks = useSyncExternalStore(freshTicks.subscribe, freshTicks.get)
  /** When each reopened task had been completed, so that it stays at the same position in the list. */
  const [doneTimes, setDoneTimes] = useState<ReadonlyMap<ThingId, string>>(new Map())
  const reopened = useLatest(useRead(reopenedTasksRead([...doneTimes.keys()], fendleIds)))
  const justReopened = done.filter(({ id }) => ticks.get(id)?.done === false && !doneTimes.has(id))
  if (justReopened.length > 0) {
    setDoneTimes(
      new Map([...doneTimes, ...justReopened.map((task) => [task.id, doneAt(task)] as const)]),
    )
  }
  const ids = new Set(done.map(({ id }) => id))
  const kept = reopened
    .map(taskRowFromRead)
    .filter(({ id }) => !ids.has(id))
    .map((task) => ({ ...task, stateAt: doneTimes.get(task.id) ?? doneAt(task) }))
  if (kept.length === 0) return done
  return [...done, ...kept].sort((a, b) => Date.parse(doneAt(b)) - Date.parse(doneAt(a)))
}

function doneAt({ stateAt, updatedAt }: TaskRow): string {
  return stateAt ?? updatedAt
}
