import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { groupBy } from '@fendles/core/values/groupBy'
import type { TaskItem } from './taskItems'

/**
 * For each task that the person can reorder, the tasks it can be reordered with: those on the same card and day. Leaves
 * out tasks that are done, suggested or alone, and tasks with a time, which are sorted by it.
 */
export function taskOrderGroups(items: readonly TaskItem[]): ReadonlyMap<string, TaskRow[]> {
  const rows = items.flatMap((item) => {
    if (item.kind !== 'row') return []
    const { kind, task, dayKey } = item.entry.row
    const hasOrder = kind !== 'done' && kind !== 'suggestion' && task.dueTime === null
    return hasOrder ? [{ list: `${item.card} ${dayKey}`, task }] : []
  })
  const groups = [...groupBy(rows, ({ list }) => list).values()]
    .filter((group) => group.length > 1)
    .map((group) => group.map(({ task }) => task))
  return new Map(groups.flatMap((group) => group.map(({ id }) => [id, group])))
}

/** The visible rows of a filtered list, together with the hidden ones that they can be reordered with. */
export function withHiddenTasks(items: readonly TaskItem[], shown: readonly TaskRow[]): TaskRow[] {
  const groups = taskOrderGroups(items)
  return [...new Set(shown.map((task) => groups.get(task.id) ?? [task]))].flat()
}
