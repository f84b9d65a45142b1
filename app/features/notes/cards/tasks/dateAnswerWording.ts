import type { DateAnswer } from '@fendles/client/writes/checklists/noteDateAnswer'
import { receipt } from '@fendles/core/wording/receipt'

/**
 * Says what happened after the person moved a note's date to `task`. If the task already has a
 * date, it keeps that date, and the note's date is removed. `task` is null if the person only
 * removed the date.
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
