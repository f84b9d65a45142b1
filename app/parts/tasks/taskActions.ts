import { readOnce } from '@fendles/client/reads/makeRead'
import { nextTaskDayRead } from '@fendles/client/reads/tasks/nextTaskDay'
import { deleteTask, restoreTask } from '@fendles/client/writes/tasks/deleteTask'
import { reorderTasks, type TaskMove } from '@fendles/client/writes/tasks/reorderTasks'
import { makeOwnTask, undoMakeOwnTask } from '@fendles/client/writes/tasks/subtasks'
import {
  completeTask,
  reopenTask,
  undoTaskStateChanges,
} from '@fendles/client/writes/tasks/taskActions'
import { setTaskSuggestAfter } from '@fendles/client/writes/tasks/taskFields'
import { comingDayWording } from '@fendles/core/dates/dayWording'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { ThingId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import { notNowUntil } from '@fendles/core/tasks/lists/notNow'
import { localDayOf, type TaskDay } from '@fendles/core/tasks/taskDay'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { tickToast } from '@fendles/core/tasks/tickToast'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { activeTimezone } from '../../base/dates/useActiveTimezone'
import { changeWithMessage, tellWithUndo } from '../../base/frame/changeWithMessage'
import { NOT_SAVED, succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { useClient } from '../../base/library/useClient'
import { withdrawUndoOnceRestored } from '../../base/library/withdrawUndoOnceRestored'
import { clockNow } from '../../base/platform/clock/clock'
import { usageEvents } from '../../base/reports/usageEvents'
import { endTick, showTick } from './freshTicks'

type Tick = {
  task: Pick<TaskRow, 'id' | 'parentTaskId' | 'text'>
  done: boolean
  /** The task's name, or the parent's for a subtask: ticking the last subtask shows "Trip done". */
  taskName: string
  /** Whether the row can disappear from the list. */
  leaves: boolean
}

export function useTickTask() {
  const client = useClient()

  return async ({ task, done, taskName, leaves }: Tick): Promise<void> => {
    const shownTick = showTick(task.id, done)
    const ticking = client.write(done ? completeTask : reopenTask, task.id)
    if (!(await succeedsOrShowsError(ticking))) {
      shownTick.takeBack()
      return
    }
    shownTick.settle()
    const changed = await ticking
    if (done) usageEvents.track('task_completed', {})
    const tapped = { id: task.id, parentId: task.parentTaskId }
    const toast = tickToast({ done, tapped, changed, taskName, leaves })
    if (toast === null) return
    const tickedIds = changed.map(({ id }) => id)
    const [next] = await readOnce(client.db, nextTaskDayRead(tickedIds))
    tellWithUndo({
      did: receipt({ did: toast.message, detail: next && comesAgainWording(next) }),
      what: task.text,
      undo() {
        endTick(task.id)
        return client.write(undoTaskStateChanges, toast.undo)
      },
      undoFailed: NOT_SAVED,
    })
  }
}

function comesAgainWording(next: TaskDay): string | undefined {
  const zone = activeTimezone()
  const key = localDayOf(next, zone).dueOn
  const day = key && comingDayWording({ key, time: null }, dayKeyInZone(clockNow(), zone))
  // "Tomorrow" becomes "tomorrow", but "Wed 12" stays as it is.
  return day ? `comes again ${day.replace(/^To/, 'to')}` : undefined
}

export function useReorderTask() {
  const client = useClient()
  return (move: TaskMove) => succeedsOrShowsError(client.write(reorderTasks, move))
}

export function useDeleteTask() {
  const client = useClient()
  return async (taskId: ThingId) => {
    const deleted = await changeWithMessage({
      change: () => client.write(deleteTask, taskId),
      undo: async (deletion) => {
        if ((await client.write(restoreTask, deletion)) === 0) {
          throw new Error('Nothing was put back.')
        }
      },
      did: ({ staysInNote }) =>
        receipt({ did: 'Deleted', detail: staysInNote ? 'its words stay in the note' : undefined }),
      failed: failure({ verb: 'delete', object: 'that task', detail: 'still on your list' }),
      undone: receipt({ did: 'Put back' }),
      undoFailed: failure({ verb: 'put back', object: 'that task' }),
    })
    if (deleted !== null) withdrawUndoOnceRestored(client, things, [taskId])
    return deleted
  }
}

/** Turns a subtask into a separate task. */
export function useMakeOwnTask() {
  const client = useClient()
  return (taskId: ThingId) =>
    changeWithMessage({
      change: () => client.write(makeOwnTask, taskId),
      undo: (made) => client.write(undoMakeOwnTask, made),
      did: 'Made its own task',
      undoFailed: NOT_SAVED,
    })
}

export function usePutOffSuggestion() {
  const client = useClient()
  return (taskId: ThingId) => {
    const until = notNowUntil(clockNow(), activeTimezone())
    return changeWithMessage({
      change: () => client.write(setTaskSuggestAfter, taskId, until),
      undo: (before) => client.write(setTaskSuggestAfter, taskId, before),
      did: 'Not suggested for a week',
      undoFailed: NOT_SAVED,
    })
  }
}
