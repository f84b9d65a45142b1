import type { ChecklistLine } from '@fendles/core/tasks/lists/taskList'

type Line = Pick<ChecklistLine, 'subtask'>

/** Subtasks can be kept as a note, unless they are lines of one already. */
export function canBecomeNote(subtasks: readonly Line[]): boolean {
  return subtasks.length > 0 && !isListOfNote(subtasks)
}

/** Such a task goes where its lines are: in another note it would no longer follow them. */
export function isListOfNote(subtasks: readonly Line[]): boolean {
  return subtasks.some(({ subtask }) => 'inNote' in subtask && subtask.inNote)
}
