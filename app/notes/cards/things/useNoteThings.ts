import { namedThingOf, namedThingsRead } from '@fendles/client/reads/namedThings'
import { buildNoteContextThing, noteContextRead } from '@fendles/client/reads/noteContext'
import { type ReadResult, useRead } from '../../../library/useRead'
import { type NoteThing, noteThings } from './noteThings'

/** What a note names and which saved things are linked to it, as its cards show them. */
export function useNoteThings(noteId: string): ReadResult<NoteThing[]> {
  const named = useRead(namedThingsRead(noteId), (rows) =>
    rows.flatMap((row) => namedThingOf(row) ?? []),
  )
  const saved = useRead(noteContextRead(noteId), (rows) => rows.map(buildNoteContextThing))
  return {
    data: noteThings(named.data, saved.data),
    isFetched: named.isFetched && saved.isFetched,
    isError: named.isError || saved.isError,
    refetch() {
      named.refetch()
      saved.refetch()
    },
  }
}
