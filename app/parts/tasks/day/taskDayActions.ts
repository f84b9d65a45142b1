import { activeTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { tellWithUndo } from '@fendles/app/base/frame/changeWithUndo'
import { NOT_SAVED, succeedsOrTells } from '@fendles/app/base/frame/succeedsOrTells'
import { useClient } from '@fendles/app/base/library/useClient'
import { clockNow } from '@fendles/app/base/platform/clock'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { setTaskDays, setTaskRepeat, undoTaskDays } from '@fendles/client/writes/tasks/taskDays'
import { setTaskRemind } from '@fendles/client/writes/tasks/taskFields'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { TaskDay } from '@fendles/core/tasks/taskDay'
import {
  type DayResult,
  type MoveTarget,
  moveToast,
  planMove,
  presetTarget,
} from '@fendles/core/tasks/taskMove'
import { describeRecurrence } from '@fendles/core/tasks/taskRepeat'
import { receipt } from '@fendles/core/wording/receipt'
import { askToRemind, askToRemindOfDays } from './reminderPermission'
import type { Remind } from './remindOptions'

// Each hook gives a function that does the thing, says so and offers the way back.

export type DatedTask = TaskDay & { id: ThingId; recurrence: string | null }

/** Moves a task to another day, or to none. */
export function useMoveTask() {
  const move = useMoveTasks()
  return (task: DatedTask, target: MoveTarget): Promise<void> => {
    const at = { now: clockNow(), zone: activeTimezone() }
    return move([task], target, receipt({ did: moveToast(task, target, at) }))
  }
}

export function useMoveAllToToday() {
  const move = useMoveTasks()
  return (tasks: readonly DatedTask[]): Promise<void> => {
    const count = { n: tasks.length, noun: 'task' }
    const wording = receipt({ did: 'Moved', count, to: 'today' })
    return move(tasks, presetTarget('today', clockNow(), activeTimezone()), wording)
  }
}

function useMoveTasks() {
  const client = useClient()
  return async (
    tasks: readonly DatedTask[],
    target: MoveTarget,
    wording: string,
  ): Promise<void> => {
    const zone = activeTimezone()
    const moves = planMove(tasks, target, zone).map(({ task, day }) => ({ taskId: task.id, day }))
    const moving = client.write(setTaskDays, moves, zone)
    if (!(await succeedsOrTells(moving))) return
    const changes = await moving
    if (changes.length === 0) return
    if (changes.some(({ after }) => after.day.dueOn !== null)) void askToRemindOfDays()
    tellWithUndo({ did: wording, undo: undoOf(client, changes), undoFailed: NOT_SAVED })
  }
}

/** Puts back all tasks that weren't changed since, and says so of the others. */
function undoOf(client: LibraryClient, changes: readonly DayResult[]) {
  return async () => {
    const changedSince = await client.write(undoTaskDays, changes, activeTimezone())
    if (changedSince === 0) return
    const n = changes.length - changedSince
    const still = `${changedSince} changed since`
    const text = receipt({ did: 'Moved back', count: { n, noun: 'task' }, still })
    showMessage({ kind: 'receipt', text })
  }
}

/** Sets the repeat of a task, or ends it. A task without a day gets the first that it falls on. */
export function useSetTaskRepeat() {
  const client = useClient()
  return async (task: DatedTask, rule: string | null): Promise<void> => {
    if (rule === task.recurrence) return
    const zone = activeTimezone()
    const setting = client.write(setTaskRepeat, { taskId: task.id, rule, zone })
    if (!(await succeedsOrTells(setting))) return
    const changes = await setting
    // Without a day until now, it got one.
    if (rule !== null && task.dueOn === null) void askToRemindOfDays()
    const wording = rule && describeRecurrence(rule)
    tellWithUndo({
      did: wording ? `Repeats ${wording}` : 'Doesn’t repeat any more',
      undo: undoOf(client, changes),
      undoFailed: NOT_SAVED,
    })
  }
}

/**
 * Its row shows what was chosen, and another choice takes it back. The first reminder brings the
 * system's question whether the app may ring.
 */
export function useSetTaskRemind() {
  const client = useClient()
  return async (taskId: ThingId, remind: Remind): Promise<void> => {
    const isSet = await succeedsOrTells(client.write(setTaskRemind, taskId, remind))
    if (isSet && remind !== 'off') await askToRemind()
  }
}
