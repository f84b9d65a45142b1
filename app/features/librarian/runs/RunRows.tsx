import { useNow } from '@fendles/app/base/dates/useNow'
import { openNewShape } from '@fendles/app/base/frame/navigation/openNewShape'
import { syncedAgoUpdateTimes } from '@fendles/app/base/library/lastSynced'
import { queryClient } from '@fendles/app/base/library/queryClient'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { ME_QUERY_KEY, useMe } from '@fendles/app/base/person/personRecord'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import { agentRunsApi } from '@fendles/app/parts/librarian/runs/agentRunsApi'
import { useLatestRuns } from '@fendles/app/parts/librarian/runs/useLatestRuns'
import { useSuggestionsWaiting } from '@fendles/app/parts/librarian/suggestions/useSuggestionsWaiting'
import { SettingsJobRow } from '@fendles/app/parts/settings/rows/SettingsJobRow'
import type { SettingsRowProps } from '@fendles/app/parts/settings/rows/SettingsRowProps'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { type AgentRun, RUN_KINDS } from '@fendles/core/wire/agentRuns'
import { ProgressBar } from '@fendles/design/lists/ProgressBar'
import { useMutation } from '@tanstack/react-query'
import type { ComponentProps } from 'react'
import { JUST_NOW_MS, LONG_PASS_MS, passWork } from './passWork'
import { rebuildWork } from './rebuildWork'
import { type StartFailure, startFailure } from './startFailure'
import type { WorkFacts, WorkRow } from './workRow'

/** Starts a run in which the Librarian goes through the library. */
export function PassRow() {
  const { start, ...facts } = useWork(RUN_KINDS.pass, agentRunsApi.startPass)
  const nightsOn = useMe().data?.librarianEnabled ?? true
  const row = passWork({ ...facts, nightsOn })
  return <WorkRowView title="Run it now" label="Run" row={row} onStart={start} last={false} />
}

export function RebuildRow() {
  const { start, ...facts } = useWork(RUN_KINDS.rebuild, agentRunsApi.startRebuild)
  const openShapeIds = useSuggestionsWaiting().plans.map(({ id }) => id)
  const row = rebuildWork({ ...facts, openShapeIds })
  return <WorkRowView title="New fendles" label="Rebuild" row={row} onStart={start} last />
}

type WorkRowViewProps = SettingsRowProps & {
  title: string
  /** The label of the button that starts the run. */
  label: string
  row: WorkRow
  onStart(): void
}

function WorkRowView({ title, row: { detail, action }, last, ...start }: WorkRowViewProps) {
  const fraction = action.kind === 'working' ? action.fraction : null
  return (
    <>
      <SettingsJobRow
        title={title}
        detail={startWithCapital(detail)}
        action={jobAction(action, start)}
        last={last}
      />
      {fraction !== null && <ProgressBar fraction={fraction} />}
    </>
  )
}

function jobAction(
  action: WorkRow['action'],
  { label, onStart }: Pick<WorkRowViewProps, 'label' | 'onStart'>,
): ComponentProps<typeof SettingsJobRow>['action'] {
  switch (action.kind) {
    case 'working':
      return { kind: 'working', label: 'Working' }
    case 'start':
      return { kind: 'rest', label, disabled: action.disabled, onPress: onStart }
    case 'open':
      return {
        kind: 'rest',
        label: action.label,
        onPress: () => openNewShape(action.changeSetId),
      }
  }
}

function useWork(kind: string, requestRun: () => Promise<unknown>): WorkFacts & { start(): void } {
  const { data, dataUpdatedAt, refetch } = useLatestRuns()
  const runs = data ?? NO_RUNS
  const {
    mutate,
    isPending,
    error,
    submittedAt,
    context: earlierRuns,
  } = useMutation({
    mutationFn: requestRun,
    onMutate: async () => data ?? (await refetch()).data,
    // Also after an error: the run may have begun anyway, or another device has turned AI off.
    onSettled: () =>
      Promise.all([refetch(), queryClient.invalidateQueries({ queryKey: ME_QUERY_KEY })]),
  })
  const refusal = error && startFailure(error, submittedAt)
  // The answer to the request was lost, or another device has started a run.
  const hasBegun =
    earlierRuns !== undefined &&
    runs.some((run) => run.kind === kind && !earlierRuns.some(({ id }) => id === run.id))
  // Whether AI is off is read from the person's settings, because they may turn it on again.
  const failure = hasBegun || refusal?.kind === 'ai_off' ? null : refusal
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
