import type { ChecklistLine } from '@fendles/core/tasks/lists/taskList'

type Line = Pick<ChecklistLine, 'subtask'>

/** A checklist can be turned into a note, unless its lines already belong to one. */
export function canBecomeNote(subtasks: readonly Line[]): boolean {
  return subtasks.length > 0 && !isListOfNote(subtasks)
}

/**
 * Whether the checklist consists of lines of a note. Such a task can't be moved to another note, because it would
 * lose the connection to its lines.
 */
export function isListOfNote(subtasks: readonly Line[]): boolean {
  return subtasks.some(({ subtask }) => 'inNote' in subtask && subtask.inNote)
}
