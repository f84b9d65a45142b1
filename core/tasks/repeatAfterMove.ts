import { isOverdue, type TaskDay } from './taskDay'
import { ruleFrom, ruleOnDay } from './taskRepeat'

type Move = { from: TaskDay; to: TaskDay; today: string; zone: string }

/** If an overdue task is moved, the later dates of its series stay where they were. */
export function repeatAfterMove(
  rule: string | null,
  { from, to, today, zone }: Move,
): string | null {
  if (rule === null || to.dueOn === null) return null
  const { dueOn } = from
  if (dueOn === null || dueOn === to.dueOn || !isOverdue(from, today, zone)) return rule
  return ruleFrom(ruleOnDay(rule, dueOn), dueOn)
}
