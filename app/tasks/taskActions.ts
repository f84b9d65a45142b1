import { readComingDay } from '@fendles/client/reads/comingTasks'
import { deleteTask, restoreTask } from '@fendles/client/writes/tasks/deleteTask'
import { reorderTasks } from '@fendles/client/writes/tasks/reorderTasks'
import { makeOwnTask, undoMakeOwnTask } from '@fendles/client/writes/tasks/subtasks'
import {
  completeTask,
  reopenTask,
  undoTaskStateChanges,
} from '@fendles/client/writes/tasks/taskActions'
import { setTaskSuggestAfter } from '@fendles/client/writes/tasks/taskFields'
import type { TaskStateChange } from '@fendles/client/writes/tasks/taskStateChange'
import { comingDayWords } from '@fendles/core/dates/dayWords'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { notNowUntil } from '@fendles/core/tasks/lists/notNow'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { tickToast } from '@fendles/core/tasks/tickToast'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { clockNow } from '../dates/clock'
import { useActiveTimezone } from '../dates/useActiveTimezone'
import { appLog } from '../frame/appLog'
import { showMessage } from '../frame/appMessage'
import { deleteWithUndo } from '../frame/deleteWithUndo'
import { useClient } from '../library/useClient'
import { usageEvents } from '../reports/usageEvents'
import { endTick, showTick } from './freshTicks'

// Each hook gives a function that does the thing, says so and offers the way back.

type Tick = {
  task: { id: string; parentTaskId: string | null }
  done: boolean
  /** Of the task that this one, its last open line, may finish. */
  taskName: string
  /** Its row then leaves the list. */
  leaves: boolean
}

/** Ticks a task or opens it again. Its box shows that at once. */
export function useTickTask() {
  const client = useClient()

  async function undo(taskId: string, changes: readonly TaskStateChange[]): Promise<void> {
    endTick(taskId)
    try {
      await client.write(undoTaskStateChanges, changes)
    } catch (error) {
      tellNotSaved('undo_tick', error)
    }
  }

  return async ({ task, done, taskName, leaves }: Tick): Promise<void> => {
    const shown = showTick(task.id, done)
    let changed: TaskStateChange[]
    try {
      changed = await client.write(done ? completeTask : reopenTask, task.id)
    } catch (error) {
      shown.takeBack()
      tellNotSaved('tick_task', error)
      return
    }
    shown.settle()
    if (done) usageEvents.track('task_completed', {})
    const tapped = { id: task.id, parentId: task.parentTaskId }
    const toast = tickToast({ done, tapped, changed, taskName, leaves })
    if (toast === null) return
    const nextDay = await readComingDay(
      client.db,
      changed.map(({ id }) => id),
    )
    showMessage({
      kind: 'receipt',
      text: receipt({ did: toast.message, still: comesAgainWords(nextDay) }),
      action: { label: ACTION.undo, onPress: () => void undo(task.id, toast.undo) },
    })
  }
}

function comesAgainWords(key: string | null): string | undefined {
  const day = key && comingDayWords({ key, time: null }, dayKeyInZone(clockNow()))
  return day ? `comes again ${day}` : undefined
}

type Move = { shown: readonly TaskRow[]; movedId: string; toIndex: number }

/** Puts a task at another place among those of its day. */
export function useReorderTask() {
  const client = useClient()
  return async (move: Move): Promise<void> => {
    try {
      await client.write(reorderTasks, move)
    } catch (error) {
      tellNotSaved('reorder_task', error)
    }
  }
}

/** Deletes a task with its subtasks. Its words stay in the note. */
export function useDeleteTask() {
  const client = useClient()
  return (taskId: string) =>
    deleteWithUndo({
      remove: () => client.write(deleteTask, taskId),
      undo: async (deletion) => {
        if ((await client.write(restoreTask, deletion)) === 0) {
          throw new Error('Nothing was put back.')
        }
      },
      words: {
        removed: receipt({ did: 'Deleted', still: 'its words stay in the note' }),
        removeFailed: failure({ verb: 'delete', object: 'that task', still: 'still on your list' }),
        undone: receipt({ did: 'Put back' }),
        undoFailed: failure({ verb: 'put back', object: 'that task' }),
      },
    })
}

/** Makes a line of a checklist a task of its own. */
export function useMakeOwnTask() {
  const client = useClient()
  return async (taskId: string): Promise<void> => {
    try {
      const made = await client.write(makeOwnTask, taskId)
      tellWithUndo({
        text: receipt({ did: 'Made its own task' }),
        what: 'undo_make_own_task',
        undo: () => client.write(undoMakeOwnTask, made),
      })
    } catch (error) {
      tellNotSaved('make_own_task', error)
    }
  }
}

/** A suggested task goes away for a while. */
export function usePutOffSuggestion() {
  const client = useClient()
  const zone = useActiveTimezone()
  return async (taskId: string): Promise<void> => {
    try {
      const until = notNowUntil(clockNow(), zone)
      const before = await client.write(setTaskSuggestAfter, taskId, until)
      tellWithUndo({
        text: receipt({ did: 'Not suggested for a week' }),
        what: 'undo_not_now',
        undo: () => client.write(setTaskSuggestAfter, taskId, before),
      })
    } catch (error) {
      tellNotSaved('not_now', error)
    }
  }
}

type Undoable = {
  text: string
  /** Names the way back in the log. */
  what: string
  undo(): Promise<unknown>
}

/** Says what was done, and offers the way back. */
export function tellWithUndo({ text, what, undo }: Undoable): void {
  const onPress = () => void undo().catch((error) => tellNotSaved(what, error))
  showMessage({ kind: 'receipt', text, action: { label: ACTION.undo, onPress } })
}

export function tellNotSaved(what: string, error: unknown): void {
  appLog.error(what, { cause: String(error) })
  showMessage({ kind: 'failure', text: failure({ verb: 'save', object: 'that' }) })
}
