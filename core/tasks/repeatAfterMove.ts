import { isOverdue, type TaskDay } from './taskDay'
import { ruleFrom, ruleOnDay } from './taskRepeat'

type Move = { from: TaskDay; to: TaskDay; today: string; zone: string }

/** Moving an overdue task changes only this date. Later dates of the series stay as they were. */
export function repeatAfterMove(
  rule: string | null,
  { from, to, today, zone }: Move,
): string | null {
  if (rule === null || to.dueOn === null) return null
  const { dueOn } = from
  if (dueOn === null || dueOn === to.dueOn || !isOverdue(from, today, zone)) return rule
  return ruleFrom(ruleOnDay(rule, dueOn), dueOn)
}
