import type { FailedAct } from '@fendles/core/wire/librarian'
import { refreshLibrarian } from '../librarianReads'
import { agentRunsApi } from '../runs/agentRunsApi'
import { followRun } from './applyRun'
import { changeSetsApi } from './changeSetsApi'

export type UndoOutcome = {
  /** "still_working": the server goes on by itself. */
  kind: 'succeeded' | 'partial' | 'failed' | 'still_working'
  undone: number
  /** What stays as it is, and why. */
  failed: readonly FailedAct[]
}

/**
 * Takes back what was done of a change set, or only some of its acts, and waits for the end. Fails
 * where the server can't be asked.
 */
export async function undoChangeSet(
  changeSetId: string,
  chosen?: Parameters<typeof changeSetsApi.undo>[1],
): Promise<UndoOutcome> {
  const answer = await changeSetsApi.undo(changeSetId, chosen)
  // Whoever shows runs sees this one from its start.
  await refreshLibrarian()
  if (answer.status !== 'running') {
    return { kind: answer.status, undone: answer.undoneCount, failed: answer.failed }
  }
  const { run, isOver } = await followRun(agentRunsApi.read, answer.runId)
  await refreshLibrarian()
  const undone = run?.summary?.undone ?? 0
  const failed = run?.summary?.failures ?? []
  if (!isOver) return { kind: 'still_working', undone, failed }
  const kind = run?.status === 'succeeded' ? 'succeeded' : undone > 0 ? 'partial' : 'failed'
  return { kind, undone, failed }
}
