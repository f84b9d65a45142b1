import type { NoteId } from '../../ids/recordId'
import type { RowWording } from '../rowDayWording'
import type { Subtask, TaskRow } from '../taskRow'

/** `open` is used on the cards of notes, where tasks aren't grouped by day. */
export type ListRowKind =
  'overdue' | 'today' | 'upcoming' | 'noDate' | 'suggestion' | 'open' | 'done'

/** A subtask shown as a line below its task's row. */
export type ChecklistLine = {
  key: string
  subtask: Subtask | TaskRow
  title: string
  done: boolean
  dayKey: string | null
  right: RowWording | null
}

/** The collapsible checklist of a task. `open` is the number of unfinished lines. */
export type ChecklistFold = { open: number; total: number; items: ChecklistLine[] }

export type ListRow = {
  key: string
  kind: ListRowKind
  task: TaskRow
  dayKey: string | null
  title: string
  /** AI found the task in a note, and the person hasn't changed it. */
  found: boolean
  /** The card already names the note. */
  underNote: boolean
  noteId: NoteId
  right: RowWording | null
  checklist: ChecklistFold | null
  /** For a subtask with its own row, the task it belongs to. */
  taskLine?: { id: string; text: string }
}

/** `shownLines` are visible even while the checklist is collapsed, such as subtasks that are due today. */
export type CardRow = { kind: 'row'; row: ListRow; shownLines: ChecklistLine[] }

/** The pages that a card can link to. */
export type TaskPage = 'allDone' | 'allTasks'

/** "words" is a sentence in place of rows, such as "Nothing due today". */
export type CardEntry =
  | CardRow
  | { kind: 'note'; noteId: NoteId; title: string }
  | { kind: 'words'; headline: string }
  | { kind: 'fold'; id: string; label: string; count: number; rows: ListRow[] }
  | { kind: 'link'; id: TaskPage; label: string }

export type CardHead = {
  text: string
  sub?: string
  tone: 'quiet' | 'accent' | 'danger'
  /** The label of a button for all tasks on the card. */
  action?: string
}

/** `day` is set if the card is for a single day. */
export type TaskCard = {
  key: string
  head: CardHead | null
  day: string | null
  entries: CardEntry[]
}

export type TaskList = { cards: TaskCard[]; emptyLine: string | null }

type RowContext = { dayKey?: string; right?: RowWording | null; underNote?: boolean }

export function listRow(
  kind: ListRowKind,
  task: TaskRow,
  { dayKey, right = null, underNote = false }: RowContext = {},
): ListRow {
  return {
    key: `${kind}:${task.id}`,
    kind,
    task,
    dayKey: dayKey ?? null,
    title: task.text,
    found: task.origin === 'found',
    underNote,
    noteId: task.noteId,
    right,
    checklist: null,
  }
}
