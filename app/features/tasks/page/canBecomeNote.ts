import type { ChecklistLine } from '@fendles/core/tasks/lists/taskList'

/** Subtasks can be kept as a note, unless they are lines of one already. */
export function canBecomeNote(subtasks: readonly Pick<ChecklistLine, 'subtask'>[]): boolean {
  const isInNote = subtasks.some(({ subtask }) => 'inNote' in subtask && subtask.inNote)
  return subtasks.length > 0 && !isInNote
}
