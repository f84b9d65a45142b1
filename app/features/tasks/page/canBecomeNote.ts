import type { ChecklistLine } from '@fendles/core/tasks/lists/taskList'

type Line = Pick<ChecklistLine, 'subtask'>

export function canBecomeNote(subtasks: readonly Line[]): boolean {
  return subtasks.length > 0 && !areLinesInNote(subtasks)
}

/**
 * Whether the subtasks are lines of a checklist in a note. If so, the task doesn't need a new note.
 * It also can't be moved to another note, because its subtasks would stay behind.
 */
export function areLinesInNote(subtasks: readonly Line[]): boolean {
  return subtasks.some(({ subtask }) => 'inNote' in subtask && subtask.inNote)
}
