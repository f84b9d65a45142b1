import { useTickTask } from '@fendles/app/parts/tasks/taskActions'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { useState } from 'react'

const NONE: ReadonlySet<ThingId> = new Set()

/** Ticks tasks. Each stays on the page where it was ticked, although it counts as completed today. */
export function useTickOnDay() {
  const tickTask = useTickTask()
  const [ticked, setTicked] = useState<ReadonlyMap<string, ReadonlySet<ThingId>>>(new Map())
  return {
    tickedOn: (day: string) => ticked.get(day) ?? NONE,
    tickOn(day: string, task: TaskRow, done: boolean) {
      setTicked((before) => {
        const here = new Set(before.get(day))
        if (done) here.add(task.id)
        else here.delete(task.id)
        return new Map(before).set(day, here)
      })
      void tickTask({ task, done, taskName: task.parentName ?? task.text, leaves: true })
    },
  }
}
