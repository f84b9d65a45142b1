import type { NoteId } from '@fendles/core/ids/recordId'

export type SelectableTask = { id: string; kind: 'task'; done: boolean }

/** A list of archived notes and others tells them apart by their status. */
export type SelectableNote = { id: NoteId; kind?: undefined; status?: string }

/** What can be picked in a list. */
export type SelectableRow = SelectableNote | SelectableTask

export function isTask(row: SelectableRow): row is SelectableTask {
  return row.kind === 'task'
}
