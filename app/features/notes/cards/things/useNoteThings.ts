import { useRead } from '@fendles/app/base/library/useRead'
import { namedThingOf, namedThingsRead } from '@fendles/client/reads/namedThings'
import { buildNoteContextThing, noteContextRead } from '@fendles/client/reads/noteContext'
import type { NoteId } from '@fendles/core/ids/recordId'
import { type NoteThing, noteThings } from './noteThings'

/** The things that a note names and the saved things linked to it, as shown on its cards. */
export function useNoteThings(noteId: NoteId): NoteThing[] {
  const { data: named } = useRead(namedThingsRead(noteId), (rows) =>
    rows.flatMap((row) => namedThingOf(row) ?? []),
  )
  const { data: saved } = useRead(noteContextRead(noteId), (rows) =>
    rows.map(buildNoteContextThing),
  )
  return noteThings(named, saved)
}
