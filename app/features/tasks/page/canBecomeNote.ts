import type { ChecklistLine } from '@fendles/core/tasks/lists/taskList'

type Line = Pick<ChecklistLine, 'subtask'>

export function canBecomeNote(subtasks: readonly Line[]): boolean {
  return subtasks.length > 0 && !isListOfNote(subtasks)
}

/**
 * Whether the lines of a task's checklist are written in a note. If so, the task must stay in that note, because it
 * would lose its lines elsewhere.
 */
export function isListOfNote(subtasks: readonly Line[]): boolean {
  return subtasks.some(({ subtask }) => 'inNote' in subtask && subtask.inNote)
}
