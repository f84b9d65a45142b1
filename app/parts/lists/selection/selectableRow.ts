import type { NoteId } from '@fendles/core/ids/recordId'

export type SelectableTask = { id: string; kind: 'task'; done: boolean }

/** What can be picked in a list: a note or a task. */
export type SelectableRow = { id: NoteId; kind?: undefined } | SelectableTask

export function isTask(row: SelectableRow): row is SelectableTask {
  return row.kind === 'task'
}
