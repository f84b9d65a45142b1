import { useRead } from '@fendles/app/base/library/useRead'
import { fendleTreeRead } from '@fendles/client/reads/fendles/fendleTree'
import { noteFendleIdsRead, notesOnFendlePageRead } from '@fendles/client/reads/fendles/filings'
import { idFrom } from '@fendles/core/ids/recordId'
import {
  fendleIdsOfActs,
  type LibraryOfActs,
  noteIdsOfActs,
} from '@fendles/core/librarian/affectedFendles'
import { groupBy } from '@fendles/core/values/groupBy'
import type { LibrarianAct } from '@fendles/core/wire/librarian'

/** The fendles and notes that `actions` refer to. Null until all of them have been read. */
export function useLibraryOfActs(actions: readonly LibrarianAct[]): LibraryOfActs | null {
  const noteIds = noteIdsOfActs(actions).map((id) => idFrom(id))
  const fendleIds = fendleIdsOfActs(actions).map((id) => idFrom(id))
  const fendles = useRead(fendleTreeRead())
  const filings = useRead(noteFendleIdsRead(noteIds))
  const notesOnFendles = useRead(notesOnFendlePageRead(fendleIds))
  if (!fendles.isFetched || !filings.isFetched || !notesOnFendles.isFetched) return null
  const ofNotes = groupBy(filings.data, ({ noteId }) => noteId)
  const ofFendles = groupBy(notesOnFendles.data, ({ fendleId }) => fendleId)
  return {
    fendles: new Map(fendles.data.map((fendle) => [fendle.id, fendle])),
    noteFendles: new Map(
      noteIds.map((id) => [id, (ofNotes.get(id) ?? []).map(({ fendleId }) => fendleId)]),
    ),
    fendleNotes: new Map(
      fendleIds.map((id) => [id, (ofFendles.get(id) ?? []).map(({ noteId }) => noteId)]),
    ),
  }
}
