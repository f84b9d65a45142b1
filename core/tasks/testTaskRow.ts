import { idFrom } from '../ids/recordId'
import type { TaskRow } from './taskRow'

const TIME = '2026-10-01T10:00:00.000000Z'

export function taskRow(id: string, values: Partial<TaskRow> = {}): TaskRow {
  return {
    id: idFrom(id),
    parentTaskId: null,
    parentName: null,
    text: id,
    noteId: idFrom('note'),
    anchorStart: null,
    anchorEnd: null,
    anchorHash: null,
    anchorText: null,
    state: 'open',
    stateAt: null,
    dueOn: null,
    dueTime: null,
    dueZone: null,
    origin: 'person',
    sortKey: null,
    listSortKey: null,
    suggestAfter: null,
    createdAt: TIME,
    updatedAt: TIME,
    noteCreatedAt: TIME,
    noteTitle: 'A note',
    typedTask: false,
    recurrence: null,
    ...values,
  }
}
