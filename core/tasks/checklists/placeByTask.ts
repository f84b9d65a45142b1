import type { CardRow, ListRow } from '../lists/taskList'
import { byChecklistOrder, type ChecklistPlace, standingLine } from './checklistLines'

/** `standingOf` is the task of a line that stands alone, because its task isn't listed. */
export type PlacedTask<Item> = { item: Item; lines: Item[]; standingOf: string | null }

type TaskFacts<Item> = {
  idOf(item: Item): string
  parentOf(item: Item): string | null
  orderOf(item: Item): ChecklistPlace
}

/** Puts subtasks under their task where it is listed too. */
export function placeByTask<Item>(
  items: readonly Item[],
  { idOf, parentOf, orderOf }: TaskFacts<Item>,
): PlacedTask<Item>[] {
  const linesByTask = new Map<string, Item[]>()
  for (const item of items) if (parentOf(item) === null) linesByTask.set(idOf(item), [])
  return items
    .map((item) => {
      const parentId = parentOf(item)
      if (parentId === null)
        return { item, lines: linesByTask.get(idOf(item)) ?? [], standingOf: null }
      const siblings = linesByTask.get(parentId)
      siblings?.push(item)
      return siblings ? null : { item, lines: [], standingOf: parentId }
    })
    .filter((placed) => placed !== null)
    .map((placed) => ({
      ...placed,
      lines: placed.lines.sort((a, b) => byChecklistOrder(orderOf(a), orderOf(b))),
    }))
}

export function placeOnCard(rows: readonly ListRow[]): CardRow[] {
  const placed = placeByTask(rows, {
    idOf: ({ task }) => task.id,
    parentOf: ({ task }) => task.parentTaskId,
    orderOf: ({ task }) => task,
  })
  return placed.map(({ item, lines, standingOf }) => ({
    kind: 'row',
    row: standingOf === null ? item : namingItsTask(item, standingOf),
    shownLines: lines.map(standingLine),
  }))
}

function namingItsTask(row: ListRow, id: string): ListRow {
  const text = row.task.parentName
  return text ? { ...row, taskLine: { id, text } } : row
}
