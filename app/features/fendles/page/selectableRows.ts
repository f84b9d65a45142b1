import {
  type SelectableRow,
  selectableTask,
} from '@fendles/app/parts/lists/selection/selectableRow'
import { linesUnder } from '@fendles/core/tasks/checklists/checklistLines'
import type { BodyItem } from './bodyItems'

export function selectableRows(
  items: readonly BodyItem[],
  unfolded: ReadonlySet<string>,
): SelectableRow[] {
  return items.flatMap((item): SelectableRow[] => {
    if (item.kind === 'note') return [{ id: item.note.id }]
    if (item.kind !== 'task') return []
    const { task } = item.entry.row
    const lines = linesUnder(item.entry, unfolded.has(task.id)).map(({ subtask }) => subtask)
    const { noteId } = task
    return [task, ...lines].map(({ id, state }) => selectableTask({ id, state, noteId }))
  })
}
