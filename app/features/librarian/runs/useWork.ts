import { useNow } from '@fendles/app/base/dates/useNow'
import { syncedAgoUpdateTimes } from '@fendles/app/base/library/lastSynced'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import { useLatestRuns } from '@fendles/app/parts/librarian/runs/useLatestRuns'
import type { AgentRun } from '@fendles/core/wire/agentRuns'
import { useMutation } from '@tanstack/react-query'
import { JUST_NOW_MS, LONG_PASS_MS } from './passWork'
import { type StartFailure, startFailure } from './startFailure'
import type { WorkFacts } from './workRow'

export function useWork(requestRun: () => Promise<unknown>): WorkFacts & { start(): void } {
  const { data: runs = NO_RUNS, dataUpdatedAt, refetch } = useLatestRuns()
  const { mutate, isPending, error, submittedAt } = useMutation({
    mutationFn: requestRun,
    // Also after an error, because the Librarian may be working anyway.
    onSettled: () => refetch(),
  })
  const refusal = error && startFailure(error, submittedAt)
  // Once the list of runs has been reloaded, it contains the running one, so the refusal is no longer needed.
  const isOutdated = refusal?.kind === 'already_running' && dataUpdatedAt > submittedAt
  const failure = isOutdated ? null : refusal
  const now = useNow(textChangeTimes(runs, failure))
  return {
    runs,
    isStarting: isPending,
    failure,
    isOffline: !useOnline(),
    isAiOff: useAiConsent() === 'off',
    // `useNow` rarely updates, so its time can be older than `runs` or `failure`.
    now: Math.max(now, dataUpdatedAt, submittedAt),
    start: () => mutate(),
  }
}

const NO_RUNS: AgentRun[] = []
const MINUTES = Array.from({ length: 60 }, (_, minute) => minute * 60_000)

function textChangeTimes([run]: readonly AgentRun[], failure: StartFailure | null): number[] {
  const retryAt = failure?.kind === 'rate_limited' ? failure.retryAt : null
  const untilRetry = retryAt === null ? [] : MINUTES.map((minutes) => retryAt - minutes)
  if (!run) return untilRetry
  if (!run.finishedAt) return [...untilRetry, Date.parse(run.startedAt) + LONG_PASS_MS]
  const endedAt = Date.parse(run.finishedAt)
  return [...untilRetry, endedAt + JUST_NOW_MS, ...syncedAgoUpdateTimes(endedAt)]
}
