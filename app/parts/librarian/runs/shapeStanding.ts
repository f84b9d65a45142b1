import { type AgentRun, RUN_KINDS } from '@fendles/core/wire/agentRuns'

/** What became of a planned new shape last, by the newest runs; null while nobody has used it. */
export function shapeStanding(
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
