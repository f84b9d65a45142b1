import { useRead } from '@fendles/app/base/library/useRead'
import { fendleTreeRead } from '@fendles/client/reads/fendleReads'
import { noteFendleIdsRead } from '@fendles/client/reads/filings'
import { idFrom } from '@fendles/core/ids/recordId'
import {
  type BranchLibrary,
  branchNoteIds,
  EMPTY_BRANCH_LIBRARY,
} from '@fendles/core/librarian/fendleBranches'
import { groupBy } from '@fendles/core/values/groupBy'
import type { LibrarianAct } from '@fendles/core/wire/librarian'

/**
 * Where the notes of these acts are now. Null until it is read: notes that stay where they are would
 * seem to come and go.
 */
export function useFendleBranchLibrary(actions: readonly LibrarianAct[]): BranchLibrary | null {
  const noteIds = branchNoteIds(actions).map((id) => idFrom(id))
  const { data: fendles } = useRead(fendleTreeRead())
  const { data: filings, isFetched } = useRead(noteFendleIdsRead(noteIds))
  if (!isFetched) return null
  const ofNotes = groupBy(filings, ({ noteId }) => noteId)
  return {
    ...EMPTY_BRANCH_LIBRARY,
    fendles: new Map(fendles.map((fendle) => [fendle.id, fendle])),
    noteFendles: new Map(
      noteIds.map((id) => [id, (ofNotes.get(id) ?? []).map(({ fendleId }) => fendleId)]),
    ),
  }
}
