import type { ListField, ListTable } from '@fendles/app/parts/lists/listTable'
import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import type { FendleLens } from './bodyItems'

/** A note, task or place, with the fields by which the page can be sorted and filtered. */
export type PageRow = {
  id: NoteId | ThingId
  name: string
  createdAt: string
  editedAt: string
  /** When a task is due. */
  day: string | null
  fendleIds: readonly FendleId[]
}

const fields: ListField<PageRow>[] = [
  {
    id: 'added',
    kind: 'time',
    label: 'Added',
    sort: 'Recently added',
    valueOf: ({ createdAt }) => createdAt,
  },
  {
    id: 'edited',
    kind: 'time',
    label: 'Edited',
    sort: 'Recently edited',
    valueOf: ({ editedAt }) => editedAt,
  },
  { id: 'name', kind: 'name', label: 'Name', sort: 'Name', valueOf: ({ name }) => name },
  { id: 'fendle', kind: 'fendles', label: 'Fendle', valuesOf: ({ fendleIds }) => fendleIds },
]

const day: ListField<PageRow> = {
  id: 'day',
  kind: 'day',
  label: 'Day',
  sort: 'Day',
  valueOf: ({ day }) => day,
}

const nouns: Record<FendleLens, string> = {
  all: 'thing',
  notes: 'note',
  tasks: 'task',
  places: 'place',
}

/** The sort order is stored under `name`: one for each fendle, and another for its tasks. */
export function fendleTable(fendleId: FendleId, lens: FendleLens): ListTable<PageRow> {
  const isOfTasks = lens === 'tasks'
  return {
    name: `${isOfTasks ? 'fendle_tasks' : 'fendle'}:${fendleId}`,
    noun: nouns[lens],
    fields: isOfTasks ? [day, ...fields] : fields,
    sortedBy: isOfTasks ? 'day' : 'added',
    groups: [],
  }
}
