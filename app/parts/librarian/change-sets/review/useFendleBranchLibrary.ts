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
import { useRead } from '../../../../base/library/useRead'

/** Where the notes of these acts are now. The acts themselves say the rest. */
export function useFendleBranchLibrary(actions: readonly LibrarianAct[]): BranchLibrary {
  const noteIds = branchNoteIds(actions).map((id) => idFrom(id))
  const { data: fendles } = useRead(fendleTreeRead())
  const { data: filings, isFetched } = useRead(noteFendleIdsRead(noteIds))
  if (!isFetched) return EMPTY_BRANCH_LIBRARY
  const ofNotes = groupBy(filings, ({ noteId }) => noteId)
  return {
    ...EMPTY_BRANCH_LIBRARY,
    fendles: new Map(fendles.map((fendle) => [fendle.id, fendle])),
    noteFendles: new Map(
      noteIds.map((id) => [id, (ofNotes.get(id) ?? []).map(({ fendleId }) => fendleId)]),
    ),
  }
}
