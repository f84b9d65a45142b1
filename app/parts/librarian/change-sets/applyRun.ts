import { ApiError } from '@fendles/app/base/api/ApiError'
import { KeptPrivateError } from '@fendles/app/base/frame/KeptPrivateError'
import type { AgentRun } from '@fendles/core/wire/agentRuns'
import type { ApplyAnswer, ChangeSetDetail } from '@fendles/core/wire/librarian'
import {
  type ApplyOutcome,
  outcomeOfActs,
  outcomeOfError,
  outcomeWhileWorking,
  progressOfActs,
} from './applyOutcome'

export type ApplyPorts = {
  apply(actionIds: readonly string[]): Promise<ApplyAnswer>
  readChangeSet(): Promise<ChangeSetDetail>
  readRun(id: string): Promise<AgentRun>
  onProgress(applied: number): void
}

const MAX_ATTEMPTS = 3
const RETRY_MS = 700

/**
 * Asks the server to make these changes ("acts") to the library. Retrying is safe, because the
 * server doesn't apply an act twice.
 */
export async function runChangeSetApply(
  ports: ApplyPorts,
  actionIds: readonly string[],
): Promise<ApplyOutcome> {
  let lastProgress = { applied: 0, notApplied: actionIds }
  for (let calls = 1; ; calls++) {
    try {
      const answer = await ports.apply(actionIds)
      if (answer.status === 'running') return await outcomeOfRun(ports, answer.runId, actionIds)
      const { failed: reasons, partly } = answer
      return outcomeOfActs({ ...progressOfActs(answer.actions, actionIds), reasons, partly })
    } catch (error) {
      // The acts may have been applied although the response was lost.
      const detail = await ports.readChangeSet().catch(() => null)
      const progress = detail && progressOfActs(detail.actions, actionIds)
      if (progress?.pending === 0 && progress.applied > 0) return outcomeOfActs(progress)
      lastProgress = progress ?? lastProgress
      if (calls === MAX_ATTEMPTS || isRefusal(error)) return outcomeOfError(error, lastProgress)
    }
    await sleep(calls * RETRY_MS)
  }
}

async function outcomeOfRun(
  ports: ApplyPorts,
  runId: string,
  actionIds: readonly string[],
): Promise<ApplyOutcome> {
  const { run, isOver } = await followRun(ports.readRun, runId, ({ summary }) =>
    ports.onProgress(summary?.applied ?? 0),
  )
  if (!isOver) return outcomeWhileWorking(run?.summary?.applied ?? 0)
  const { actions } = await ports.readChangeSet()
  const reasons = run?.summary?.failures ?? []
  return outcomeOfActs({ ...progressOfActs(actions, actionIds), reasons })
}

const POLL_INTERVAL_MS = 1000
const MIN_FOLLOW_MS = 120_000
/** After the first two minutes, a run is only followed while it reports progress at least this often. */
const MAX_SILENCE_MS = 60_000
const MAX_FOLLOW_MS = 20 * 60_000

/** Waits until a run ends or takes too long. */
export async function followRun(
  readRun: ApplyPorts['readRun'],
  runId: string,
  onNews: (run: AgentRun) => void = () => {},
) {
  const start = Date.now()
  let until = start + MIN_FOLLOW_MS
  let run: AgentRun | null = null
  while (Date.now() < until) {
    await sleep(POLL_INTERVAL_MS)
    // If a request fails, the next one gives the same information.
    const next = await readRun(runId).catch(() => null)
    if (next === null) continue
    if (next.finishedAt) return { run: next, isOver: true }
    if (next.summary?.heartbeatAt !== run?.summary?.heartbeatAt) {
      until = Math.min(start + MAX_FOLLOW_MS, Math.max(until, Date.now() + MAX_SILENCE_MS))
    }
    run = next
    onNews(next)
  }
  return { run, isOver: false }
}

function isRefusal(error: unknown): boolean {
  if (error instanceof KeptPrivateError) return true
  return error instanceof ApiError && error.status !== null && error.status < 500
}

function sleep(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds))
}
