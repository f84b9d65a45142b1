import { activeTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { tellWithUndo } from '@fendles/app/base/frame/changeWithMessage'
import { NOT_SAVED, succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { clockNow } from '@fendles/app/base/platform/clock/clock'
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
import { requestPermissionForDueDate, requestReminderPermission } from './reminderPermission'
import type { Remind } from './remindOptions'

export type MovableTask = TaskDay & { id: ThingId; recurrence: string | null }

export function useMoveTask() {
  const move = useMoveTasks()
  return (task: MovableTask, target: MoveTarget): Promise<void> => {
    const at = { now: clockNow(), zone: activeTimezone() }
    return move([task], target, receipt({ did: moveToast(task, target, at) }))
  }
}

export function useMoveAllToToday() {
  const move = useMoveTasks()
  return (tasks: readonly MovableTask[]): Promise<void> => {
    const count = { n: tasks.length, noun: 'task' }
    const wording = receipt({ did: 'Moved', count, to: 'today' })
    return move(tasks, presetTarget('today', clockNow(), activeTimezone()), wording)
  }
}

function useMoveTasks() {
  const client = useClient()
  return async (
    tasks: readonly MovableTask[],
    target: MoveTarget,
    wording: string,
  ): Promise<void> => {
    const zone = activeTimezone()
    const moves = planMove(tasks, target, zone).map(({ task, day }) => ({ taskId: task.id, day }))
    const moving = client.write(setTaskDays, moves, zone)
    if (!(await succeedsOrShowsError(moving))) return
    const changes = await moving
    if (changes.length === 0) return
    if (changes.some(({ after }) => after.day.dueOn !== null)) void requestPermissionForDueDate()
    tellWithUndo({ did: wording, undo: undoOf(client, changes), undoFailed: NOT_SAVED })
  }
}

function undoOf(client: LibraryClient, changes: readonly DayResult[]) {
  return async () => {
    const changedSince = await client.write(undoTaskDays, changes, activeTimezone())
    if (changedSince === 0) return
    const n = changes.length - changedSince
    const done =
      n === 0 ? { did: 'Nothing moved back' } : { did: 'Moved back', count: { n, noun: 'task' } }
    showMessage({
      kind: 'receipt',
      text: receipt({ ...done, detail: `${changedSince} changed since` }),
    })
  }
}

export function useSetTaskRepeat() {
  const client = useClient()
  return async (task: MovableTask, rule: string | null): Promise<void> => {
    if (rule === task.recurrence) return
    const zone = activeTimezone()
    const setting = client.write(setTaskRepeat, { taskId: task.id, rule, zone })
    if (!(await succeedsOrShowsError(setting))) return
    const changes = await setting
    // The repeat has given the task a due date.
    if (rule !== null && task.dueOn === null) void requestPermissionForDueDate()
    const wording = rule && describeRecurrence(rule)
    tellWithUndo({
      did: wording ? `Repeats ${wording}` : 'Doesn’t repeat any more',
      undo: undoOf(client, changes),
      undoFailed: NOT_SAVED,
    })
  }
}

/** Shows a message only if saving fails, because the row shows the choice. */
export function useSetTaskRemind() {
  const client = useClient()
  return async (taskId: ThingId, remind: Remind): Promise<void> => {
    const isSet = await succeedsOrShowsError(client.write(setTaskRemind, taskId, remind))
    if (isSet && remind !== 'off') await requestReminderPermission()
  }
}
