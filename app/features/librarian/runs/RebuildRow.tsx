import { agentRunsApi } from '@fendles/app/parts/librarian/runs/agentRunsApi'
import { useSuggestionsWaiting } from '@fendles/app/parts/librarian/suggestions/useSuggestionsWaiting'
import type { SettingsRowProps } from '@fendles/app/parts/settings/rows/SettingsRowProps'
import { rebuildWork } from './rebuildWork'
import { useWork } from './useWork'
import { WorkRowView } from './WorkRowView'

export function RebuildRow({ last }: SettingsRowProps) {
  const { start, ...facts } = useWork(agentRunsApi.startRebuild)
  const openShapeIds = useSuggestionsWaiting().plans.map(({ id }) => id)
  const row = rebuildWork({ ...facts, openShapeIds })
  return <WorkRowView title="New fendles" label="Rebuild" row={row} onStart={start} last={last} />
}
