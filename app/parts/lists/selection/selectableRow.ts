import type { NoteId, ThingId } from '@fendles/core/ids/recordId'

export type SelectableTask = { id: string; kind: 'task'; done: boolean }

/** `noun` is what it is called beside a number: "book". */
export type SelectableThing = { id: ThingId; kind: 'thing'; noun: string }

/** A list of archived notes and others tells them apart by their status. */
export type SelectableNote = { id: NoteId; kind?: undefined; status?: string }

/** What can be picked in a list. */
export type SelectableRow = SelectableNote | SelectableTask | SelectableThing
