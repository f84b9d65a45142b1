import { isOverdue, type TaskDay } from './taskDay'
import { ruleFrom, ruleOnDay } from './taskRepeat'

type Move = { from: TaskDay; to: TaskDay; today: string; zone: string }

/**
 * The repeat rule of a task that was moved to another day. After a move from Monday to Thursday,
 * "every week" means every Thursday, but still every Monday if the task was overdue.
 */
export function repeatAfterMove(
  rule: string | null,
  { from, to, today, zone }: Move,
): string | null {
  if (rule === null || to.dueOn === null) return null
  const { dueOn } = from
  if (dueOn === null || dueOn === to.dueOn || !isOverdue(from, today, zone)) return rule
  return ruleFrom(ruleOnDay(rule, dueOn), dueOn)
}
