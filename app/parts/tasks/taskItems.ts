import type { NoteId } from '@fendles/core/ids/recordId'
import {
  type CardDays,
  type Checklists,
  withChecklist,
} from '@fendles/core/tasks/checklists/checklistLines'
import type {
  CardEntry,
  CardHead,
  CardRow,
  TaskCard,
  TaskList,
  TaskPage,
} from '@fendles/core/tasks/lists/taskList'
import type { Subtask, TaskRow } from '@fendles/core/tasks/taskRow'

/** "words" is a sentence in place of tasks, and "fold" a section that can be expanded. */
type Part =
  | { kind: 'row'; key: string; card: string; entry: CardRow }
  | { kind: 'note'; key: string; noteId: NoteId; title: string }
  | { kind: 'words'; key: string; headline: string }
  | { kind: 'fold'; key: string; id: string; label: string; count: number; isOpen: boolean }
  | { kind: 'link'; key: string; id: TaskPage; label: string }

type ShownTask = TaskRow | Subtask

/** One row of a long list. The rows of a card share a background. */
export type TaskItem =
  | { kind: 'head'; key: string; head: CardHead; tasks: readonly ShownTask[] }
  | (Part & { isFirst: boolean; isLast: boolean })

type ListState = Omit<CardDays, 'cardDay'> & {
  checklists: Checklists | null
  unfolded: ReadonlySet<string>
}

export function taskItems({ cards }: Pick<TaskList, 'cards'>, state: ListState): TaskItem[] {
  return cards.flatMap((card) => {
    const parts = card.entries.flatMap((entry) => partsOf(entry, card, state))
    const last = parts.length - 1
    const lines = parts.map((part, index) => ({
      ...part,
      isFirst: index === 0,
      isLast: index === last,
    }))
    if (card.head === null || last < 0) return lines
    const tasks = card.entries.flatMap((entry) =>
      entry.kind === 'row'
        ? [entry.row.task, ...entry.shownLines.map(({ subtask }) => subtask)]
        : [],
    )
    return [{ kind: 'head', key: `head:${card.key}`, head: card.head, tasks }, ...lines]
  })
}

function partsOf(entry: CardEntry, { key, day }: TaskCard, state: ListState): Part[] {
  const { checklists, unfolded, todayKey, zone } = state
  // `shownLines` are the subtasks that are visible even while the checklist is collapsed.
  const rowPart = ({ row, shownLines }: Omit<CardRow, 'kind'>, cardDay: string | null): Part => {
    const whole = withChecklist(row, checklists, { cardDay, todayKey, zone })
    return { kind: 'row', key: row.key, card: key, entry: { kind: 'row', row: whole, shownLines } }
  }
  switch (entry.kind) {
    case 'row':
      return [rowPart(entry, day)]
    case 'note':
      return [{ ...entry, key: `${key}:note` }]
    case 'words':
      return [{ ...entry, key: `${key}:words` }]
    case 'link':
      return [{ ...entry, key: `${key}:${entry.id}` }]
    case 'fold': {
      const { rows, ...fold } = entry
      const isOpen = unfolded.has(fold.id)
      const inside = isOpen ? rows.map((row) => rowPart({ row, shownLines: [] }, null)) : []
      return [{ ...fold, key: `${key}:${fold.id}`, isOpen }, ...inside]
    }
  }
}
