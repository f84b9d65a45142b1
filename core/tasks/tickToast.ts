import type { StateChange } from './tickPlan'

type TickReceipt<Change> = { message: string; undo: readonly Change[] }

/**
 * The message after a tap on a task's checkbox. Null if nothing changed, or if the checkbox itself
 * shows enough, for example when a ticked subtask stays in the list.
 */
export function tickToast<Change extends Pick<StateChange, 'id'>>(tick: {
  done: boolean
  tapped: { id: string; parentId: string | null }
  changed: readonly Change[]
  taskName: string
  /** The ticked row disappears from the current list. */
  leaves?: boolean
}): TickReceipt<Change> | null {
  const { done, tapped, changed, taskName, leaves = false } = tick
  if (changed.length === 0) return null
  if (tapped.parentId === null) {
    return { message: done ? 'Done' : 'Reopened', undo: changed }
  }
  if (!done) return null
  const finishedItsTask = changed.some(({ id }) => id === tapped.parentId)
  if (finishedItsTask) return { message: taskDoneWording(taskName), undo: changed }
  return leaves ? { message: 'Done', undo: changed } : null
}

function taskDoneWording(name: string): string {
  const trimmed = name.trim()
  return trimmed ? `${trimmed} done` : 'Done'
}
