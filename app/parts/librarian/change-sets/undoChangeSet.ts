import { showMessage } from '@fendles/app/base/frame/appMessage'
import type { FailedAct } from '@fendles/core/wire/librarian'
import { refreshLibrarian } from '../librarianReads'
import { agentRunsApi } from '../runs/agentRunsApi'
import { reasonsOf } from './applyOutcome'
import { followRun } from './applyRun'
import { type ChosenActs, changeSetsApi } from './changeSetsApi'

export type UndoOutcome = {
  /** "still_working": the server continues in the background. */
  kind: 'succeeded' | 'partial' | 'failed' | 'still_working'
  undone: number
  failed: readonly FailedAct[]
}

/**
 * Shows a message if something couldn't be restored, such as the sharing of a fendle. Rejects if
 * the request fails, the server gives up, or the person decides not to let others see more.
 */
export async function undoChangeSet(
  changeSetId: string,
  chosen?: ChosenActs,
): Promise<UndoOutcome> {
  const answer = await changeSetsApi.undo(changeSetId, chosen)
  // Makes the new run appear immediately wherever runs are shown.
  await refreshLibrarian()
  if (answer.status !== 'running') {
    const text = reasonsOf(answer.partly)
    // Shown as a failure, because the caller's confirmation would replace a receipt.
    if (text) showMessage({ kind: 'failure', text })
    return { kind: answer.status, undone: answer.undoneCount, failed: answer.failed }
  }
  const { run, isOver } = await followRun(agentRunsApi.read, answer.runId)
  await refreshLibrarian()
  const undone = run?.summary?.undone ?? 0
  const failed = run?.summary?.failures ?? []
  if (!isOver) return { kind: 'still_working', undone, failed }
  if (run?.status === 'succeeded') return { kind: 'succeeded', undone, failed }
  // The server gave up after crashing repeatedly, so nobody knows which acts were undone.
  if (failed.length === 0) throw new Error('The undo ended early.')
  return { kind: undone > 0 ? 'partial' : 'failed', undone, failed }
}
