import { useMe } from '@fendles/app/base/person/personRecord'
import { agentRunsApi } from '@fendles/app/parts/librarian/runs/agentRunsApi'
import type { SettingsRowProps } from '@fendles/app/parts/settings/rows/SettingsRowProps'
import { passWork } from './passWork'
import { useWork } from './useWork'
import { WorkRowView } from './WorkRowView'

/** Starts a run in which the Librarian goes through the library. */
export function PassRow({ last }: SettingsRowProps) {
  const { start, ...facts } = useWork(agentRunsApi.startPass)
  const nightsOn = useMe().data?.librarianEnabled ?? true
  const row = passWork({ ...facts, nightsOn })
  return <WorkRowView title="Run it now" label="Run" row={row} onStart={start} last={last} />
}
