import { type ListedNote, type NoteFact, nameOfListed } from '@fendles/client/reads/notes/noteLists'
import type { ListField, ListTable } from '../../lists/listTable'

const fendle: ListField<ListedNote> = {
  id: 'fendle',
  kind: 'fendles',
  label: 'Fendle',
  sort: 'Fendle',
  inBand: true,
  valuesOf: ({ fendleIds = [] }) => fendleIds,
}

const added: ListField<ListedNote> = {
  id: 'added',
  kind: 'time',
  label: 'Added',
  sort: 'Recently added',
  valueOf: ({ createdAt }) => createdAt,
}

const edited: ListField<ListedNote> = {
  id: 'edited',
  kind: 'time',
  label: 'Edited',
  sort: 'Recently edited',
  valueOf: ({ editedAt }) => editedAt ?? null,
}

const name: ListField<ListedNote> = {
  id: 'name',
  kind: 'name',
  label: 'Name',
  sort: 'Name',
  valueOf: nameOfListed,
}

/** The data to load for all notes before a list can be sorted, grouped or filtered by a field. */
export const factsOfFields: Record<string, NoteFact> = {
  fendle: 'fendleIds',
  edited: 'editedAt',
  name: 'naming',
}

export const notesTable: ListTable<ListedNote> = {
  name: 'notes',
  noun: 'note',
  fields: [added, edited, name, fendle],
  sortedBy: 'added',
  groups: ['fendle'],
}

export const archiveTable: ListTable<ListedNote> = {
  name: 'archive',
  noun: 'archived note',
  // The time of archiving isn't stored, but archiving is usually a note's last change.
  fields: [{ ...edited, label: 'Archived', sort: 'Recently archived' }, name, fendle],
  sortedBy: 'edited',
  groups: ['fendle'],
}

export const unfiledTable: ListTable<ListedNote> = {
  name: 'unfiled',
  noun: 'note',
  fields: [added, edited, name],
  sortedBy: 'added',
  groups: [],
}
