import type { NoteId } from '@fendles/core/ids/recordId'
import type { RunDigest } from '@fendles/core/librarian/runDigest'
import { Sql } from '@fendles/core/schema/sql'
import { count } from '@fendles/core/wording/count'
import { sorted_notes } from '../../storage/serverTables'
import { filingsOf, isInbox } from '../acts/filings'
import { openRebuildActIds } from '../acts/openProposals'
import type { ProposedAct } from '../acts/proposedAct'
import type { LibrarianWork } from '../model/librarianWork'
import { actsOfShape, type Sorted, type SortedNote } from './actsOfShape'
import type { PlannedFendle } from './designFendles'
import { emptiedFendles } from './emptiedFendles'

/**
 * Proposes the planned fendles, and which notes to move to them, as one change set. Withdraws
 * earlier plans that the person hasn't decided on.
 */
export async function proposeShape(
  work: LibrarianWork,
  planned: readonly PlannedFendle[],
  sorted: ReadonlyMap<NoteId, Sorted>,
): Promise<RunDigest> {
  const { context, rows, pause } = work
  const { librarian } = context
  const { account } = rows
  const sortedNotes: SortedNote[] = []
  for (const [id, where] of sorted) {
    const onIds = filingsOf(rows, { kind: 'note', id }).map(([fendleId]) => fendleId)
    sortedNotes.push({ id, onIds: onIds.filter((one) => !isInbox(rows, one)), sorted: where })
    await pause()
  }
  const { acts: moves, summary: shape } = actsOfShape(planned, sortedNotes)
  await pause()
  const acts = shape.placed > 0 ? [...moves, ...(await emptiedFendles(work, moves))] : []

  await pause()
  const earlierActIds = openRebuildActIds(rows)
  const changeSetId = await librarian.proposeActs({
    account,
    source: 'rebuild',
    title: 'New shape',
    acts,
    shape,
  })
  await librarian.withdrawActs({ account, actIds: earlierActIds })
  for (const id of rows.idsWhere(sorted_notes, Sql`TRUE`)) {
    rows.remove(sorted_notes, id)
    await pause()
  }

  const newFendleCount = acts.filter(createsFendle).length
  const notes = count(shape.placed, 'note')
  const planning =
    newFendleCount > 0
      ? `Planned ${count(newFendleCount, 'new fendle')} for ${notes}.`
      : `Planned to move ${notes}.`
  const proposed = (n: number) => ({ proposed: n, applied: 0 })
  return {
    digest: changeSetId ? planning : 'Your notes are fine where they are.',
    counts: {
      descriptions: proposed(0),
      refiles: proposed(shape.placed),
      merges: proposed(0),
      deletes: proposed(acts.filter(({ opType }) => opType === 'delete_category').length),
      newFendles: proposed(newFendleCount),
    },
    changeSetId,
    appliedChangeSetId: null,
    autoFailed: 0,
    foundNothing: changeSetId === null,
    truncated: null,
    skipped: [],
  }
}

function createsFendle({ payload }: ProposedAct): boolean {
  return 'fendleKey' in payload
}
