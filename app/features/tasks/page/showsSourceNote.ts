import { cleanTaskName, cutTaskName } from '@fendles/core/tasks/taskName'
import type { PageTask } from './taskPageReads'

/**
 * Whether the page shows the note that the task comes from. A note that contains nothing but the task isn't shown,
 * unless its text is too long for the task's name. Then only the note contains the rest.
 */
export function showsSourceNote({
  typedTask,
  noteText,
}: Pick<PageTask, 'typedTask' | 'noteText'>): boolean {
  const words = cleanTaskName(noteText) ?? ''
  return !typedTask || cutTaskName(words) !== words
}
