import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { groupBy } from '@fendles/core/values/groupBy'
import type { TaskItem } from './taskItems'

/**
 * Which tasks stand in an order of the person's own, by task: those of one card and day. A task with
 * a time stands by that, and one alone has no order.
 */
export function taskOrderGroups(items: readonly TaskItem[]): ReadonlyMap<string, TaskRow[]> {
  const rows = items.flatMap((item) => {
    if (item.kind !== 'row') return []
    const { kind, task, dayKey } = item.entry.row
    const hasOrder = kind !== 'done' && kind !== 'suggestion' && task.dueTime === null
    return hasOrder ? [{ place: `${item.card} ${dayKey}`, task }] : []
  })
  const groups = [...groupBy(rows, ({ place: list }) => list).values()]
    .filter((group) => group.length > 1)
    .map((group) => group.map(({ task }) => task))
  return new Map(groups.flatMap((group) => group.map(({ id }) => [id, group])))
}

/** Rows of a filtered list, with those of the whole list that stand among them. */
export function orderAround(items: readonly TaskItem[], shown: readonly TaskRow[]): TaskRow[] {
  const groups = taskOrderGroups(items)
  return [...new Set(shown.map((task) => groups.get(task.id) ?? [task]))].flat()
}
