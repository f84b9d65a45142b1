import { setTaskDays, setTaskRepeat, undoTaskDays } from '@fendles/client/writes/tasks/taskDays'
import { setTaskRemind } from '@fendles/client/writes/tasks/taskFields'
import type { TaskDay } from '@fendles/core/tasks/taskDay'
import {
  type DayResult,
  type MovePreset,
  type MoveTarget,
  moveToast,
  planMove,
  presetTarget,
} from '@fendles/core/tasks/taskMove'
import { describeRecurrence } from '@fendles/core/tasks/taskRepeat'
import { receipt } from '@fendles/core/wording/receipt'
import { clockNow } from '../../dates/clock'
import { useActiveTimezone } from '../../dates/useActiveTimezone'
import { useClient } from '../../library/useClient'
import { askToRemind, askToRemindOfDays } from '../../reminders/reminderPermission'
import { tellNotSaved, tellWithUndo } from '../taskActions'
import type { Remind } from './remindOptions'

// Each hook gives a function that does the thing, says so and offers the way back.

export type DatedTask = TaskDay & { id: string; recurrence: string | null }

/** Moves a task to another day, or to none. `preset` is the day's name where it was picked by that. */
export function useMoveTask() {
  const move = useMoveTasks()
  const zone = useActiveTimezone()
  return (task: DatedTask, target: MoveTarget, preset: MovePreset | null = null): Promise<void> =>
    move([task], target, receipt({ did: moveToast(target, preset, clockNow(), zone) }))
}

export function useMoveAllToToday() {
  const move = useMoveTasks()
  const zone = useActiveTimezone()
  return (tasks: readonly DatedTask[]): Promise<void> => {
    const count = { n: tasks.length, noun: 'task' }
    const words = receipt({ did: 'Moved', count, to: 'today' })
    return move(tasks, presetTarget('today', clockNow(), zone), words)
  }
}

function useMoveTasks() {
  const client = useClient()
  const zone = useActiveTimezone()
  return async (tasks: readonly DatedTask[], target: MoveTarget, words: string): Promise<void> => {
    const moves = planMove(tasks, target, zone).map(({ task, day }) => ({ taskId: task.id, day }))
    let changes: DayResult[]
    try {
      changes = await client.write(setTaskDays, moves, zone)
    } catch (error) {
      tellNotSaved('move_task', error)
      return
    }
    if (changes.length === 0) return
    if (changes.some(({ after }) => after.day.dueOn !== null)) void askToRemindOfDays()
    tellWithUndo({
      text: words,
      what: 'undo_move_task',
      undo: () => client.write(undoTaskDays, changes, zone),
    })
  }
}

/** Sets the repeat of a task, or ends it. A task without a day gets the first that it falls on. */
export function useSetTaskRepeat() {
  const client = useClient()
  const zone = useActiveTimezone()
  return async (task: DatedTask, rule: string | null): Promise<void> => {
    if (rule === task.recurrence) return
    const { id: taskId, dueOn, dueTime, dueZone, recurrence } = task
    try {
      await client.write(setTaskRepeat, { taskId, rule, zone })
    } catch (error) {
      tellNotSaved('set_task_repeat', error)
      return
    }
    // Without a day until now, it got one.
    if (rule !== null && dueOn === null) void askToRemindOfDays()
    const before = { taskId, day: { dueOn, dueTime, dueZone }, recurrence }
    const words = rule && describeRecurrence(rule)
    tellWithUndo({
      text: receipt({ did: words ? `Repeats ${words}` : 'Doesn’t repeat any more' }),
      what: 'undo_set_task_repeat',
      undo: () => client.write(setTaskDays, [before], zone),
    })
  }
}

/**
 * Its row shows what was chosen, and another choice takes it back. The first reminder brings the
 * system's question whether the app may ring.
 */
export function useSetTaskRemind() {
  const client = useClient()
  return async (taskId: string, remind: Remind): Promise<void> => {
    try {
      await client.write(setTaskRemind, taskId, remind)
      if (remind !== 'off') await askToRemind()
    } catch (error) {
      tellNotSaved('set_task_remind', error)
    }
  }
}
