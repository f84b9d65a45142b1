import { isOverdue, type TaskDay } from './taskDay'
import { ruleFrom, ruleOnDay } from './taskRepeat'

type Move = { from: TaskDay; to: TaskDay; today: string; zone: string }

/**
 * The repeat of a task that moves to another day. Who puts off a late date moves that one alone: its
 * series goes on as before.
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
