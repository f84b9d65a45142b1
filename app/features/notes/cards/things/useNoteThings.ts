import { useRead } from '@fendles/app/base/library/useRead'
import {
  type NamedThing,
  namedThingOf,
  namedThingsRead,
} from '@fendles/client/reads/things/namedThings'
import { buildThingOnNote, thingsOnNoteRead } from '@fendles/client/reads/things/thingsOnNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import { type NoteThing, noteThings } from './noteThings'

export function useNoteThings(noteId: NoteId): NoteThing[] {
  const named = useNamedThings(noteId)
  const { data: saved } = useRead(thingsOnNoteRead(noteId), (rows) => rows.map(buildThingOnNote))
  return noteThings(named, saved)
}

export function useNamedThings(noteId: NoteId): NamedThing[] {
  return useRead(namedThingsRead(noteId), (rows) => rows.flatMap((row) => namedThingOf(row) ?? []))
    .data
}
