import { RUN_KINDS } from '@fendles/core/wire/agentRuns'
import type { AccountRows } from '../../storage/accountRows'
import { unfinishedRuns } from '../runs/agentRuns'

/** Ids of acts that the person has accepted and that belong to an unfinished run. Some may already be applied. */
export function actsInRuns(rows: AccountRows): ReadonlySet<string> {
  const tasks = unfinishedRuns(rows, RUN_KINDS.apply).map(({ task }) => JSON.parse(task ?? ''))
  return new Set(tasks.flatMap(({ actIds }: { actIds: string[] }) => actIds))
}
