import { cleanTaskName, cutTaskName } from '@fendles/core/tasks/taskName'
import type { PageTask } from './taskPageReads'

/**
 * A note of nothing but the task is no place to come from. But where its words are too many for a
 * task's name, it alone has the rest of them.
 */
export function comesFromNote({
  typedTask,
  noteText,
}: Pick<PageTask, 'typedTask' | 'noteText'>): boolean {
  const words = cleanTaskName(noteText) ?? ''
  return !typedTask || cutTaskName(words) !== words
}
