import { useTickTask } from '@fendles/app/parts/tasks/taskActions'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { useState } from 'react'

const NONE: ReadonlySet<ThingId> = new Set()

/**
 * Keeps a task that is ticked on a day's page among the completed tasks of that page. Otherwise it
 * would only appear on today's page, because it was completed today.
 */
export function useTickOnDay() {
  const tickTask = useTickTask()
  const [ticked, setTicked] = useState<ReadonlyMap<string, ReadonlySet<ThingId>>>(new Map())
  return {
    tickedOn: (day: string) => ticked.get(day) ?? NONE,
    tickOn(day: string, task: TaskRow, done: boolean) {
      setTicked((before) => {
        const taskIds = new Set(before.get(day))
        if (done) taskIds.add(task.id)
        else taskIds.delete(task.id)
        return new Map(before).set(day, taskIds)
      })
      void tickTask({ task, done, taskName: task.parentName ?? task.text, leaves: true })
    },
  }
}
