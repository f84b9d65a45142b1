import { type AgentRun, RUN_KINDS } from '@fendles/core/wire/agentRuns'

/** Whether a planned new set of fendles is in use or was undone. `runs` must be newest first. */
export function findShapeStatus(
  changeSetId: string,
  runs: readonly AgentRun[],
): 'in_place' | 'put_back' | null {
  for (const { kind, summary, finishedAt } of runs) {
    if (!finishedAt || summary?.changeSetId !== changeSetId) continue
    if (kind === RUN_KINDS.undo && (summary.undone ?? 0) > 0) return 'put_back'
    if (kind === RUN_KINDS.apply && (summary.applied ?? 0) > 0) return 'in_place'
  }
  return null
}
