import type { DateAnswer } from '@fendles/client/writes/checklists/noteDateAnswer'
import { receipt } from '@fendles/core/wording/receipt'

/**
 * Says what happened to a note's date after the person chose the task it belongs to. If that task already has a date,
 * the task keeps it, and the note's date is removed.
 */
export function dateAnswerWording(
  task: { title: string } | null,
  answer: Pick<DateAnswer, 'task'>,
): string {
  if (!task) return 'Date cleared'
  if (answer.task && answer.task.moved.length > 0) {
    return receipt({ did: 'Date moved', to: task.title })
  }
  return receipt({ did: 'Date cleared', detail: `${task.title} keeps its own` })
}
