import { planState } from '@fendles/core/librarian/planState'
import { buildPlanTree } from '@fendles/core/librarian/planTree'
import type { LibrarianAct } from '@fendles/core/wire/librarian'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { useFendleTree } from '../../parts/fendles/fendleReads'
import { useApplying } from '../../parts/librarian/change-sets/applyActs'
import { useChangeSet } from '../../parts/librarian/change-sets/changeSetReads'
import { useLatestRuns } from '../../parts/librarian/runs/useLatestRuns'

const NO_ACTS: readonly LibrarianAct[] = []

export function useNewShape(changeSetId: string) {
  const { data: plan, isError, isFetching, refetch } = useChangeSet(changeSetId)
  const latest = useLatestRuns()
  // After a run has ended, its changes are read again. Until they arrive, treat it as still running.
  const runs = useLastValueWhileClosing(!isFetching, latest.data)
  const applying = useApplying(changeSetId)
  const { data: fendles, ...tree } = useFendleTree()
  // Wait for the existing fendles. Without them, new ones would first be shown at the wrong place.
  const detail = tree.isFetched || tree.isError ? plan : undefined
  const actions = detail?.actions ?? NO_ACTS
  return {
    actions,
    state: planState({ detail, detailFailed: isError, runs: runs ?? [], applying }),
    shape: detail?.changeSet.shape ?? null,
    tree: buildPlanTree(actions, [...fendles.byId.values()]),
    readAgain: () => void refetch(),
  }
}
