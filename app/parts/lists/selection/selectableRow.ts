import type { NoteId, ThingId } from '@fendles/core/ids/recordId'

export type SelectableTask = { id: string; kind: 'task'; done: boolean; noteId: NoteId }

/** `noun` is singular: "book". `repeats` is true for a repeating event. */
export type SelectableThing = { id: ThingId; kind: 'thing'; noun: string; repeats?: boolean }

/**
 * Has no `kind`, so that lists of notes can pass their rows as they are. `status` is only needed in lists that contain
 * both archived and other notes.
 */
export type SelectableNote = { id: NoteId; kind?: undefined; status?: string }

type ListedTask = { id: string; state: string; noteId: NoteId }

export type SelectableRow = SelectableNote | SelectableTask | SelectableThing

export function selectableTask({ id, state, noteId }: ListedTask): SelectableTask {
  return { id, kind: 'task', done: state === 'done', noteId }
}
