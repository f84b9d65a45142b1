import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { fendleTreeRead, getFendleRemovalFacts } from '@fendles/client/reads/fendles/fendleReads'
import { getFendleContentIds } from '@fendles/client/reads/fendles/filings'
import { readOnce } from '@fendles/client/reads/makeRead'
import {
  type FendleFacts,
  type OldFendlesEstimate,
  oldFendlesEstimate,
} from '@fendles/core/librarian/oldFendlesEstimate'
import { planState } from '@fendles/core/librarian/planState'
import { buildPlanTree } from '@fendles/core/librarian/planTree'
import type { LibrarianAct } from '@fendles/core/wire/librarian'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { useQuery } from '@tanstack/react-query'
import { useMoment } from '../../base/dates/useMoment'
import { useClient } from '../../base/library/useClient'
import { useFendleTree } from '../../parts/fendles/fendleReads'
import { useApplying } from '../../parts/librarian/change-sets/applyActs'
import { useChangeSet } from '../../parts/librarian/change-sets/changeSetReads'
import { LIBRARIAN_KEY } from '../../parts/librarian/librarianReads'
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

/** How the Librarian's plan affects existing fendles. Null if they couldn't be read. */
export function useOldFendles(
  changeSetId: string,
  actions: readonly LibrarianAct[],
): OldFendlesEstimate | null | 'pending' {
  const client = useClient()
  const { now } = useMoment()
  const { data: facts, isError } = useQuery({
    queryKey: [LIBRARIAN_KEY, client.userId, 'fendle-facts', changeSetId],
    queryFn: () => readFendleFacts(client),
    gcTime: 0,
  })
  if (facts) return oldFendlesEstimate(actions, facts, now)
  return isError ? null : 'pending'
}

async function readFendleFacts({ db }: LibraryClient): Promise<FendleFacts> {
  const fendles = await readOnce(db, fendleTreeRead())
  const ids = fendles.map(({ id }) => id)
  const [members, facts] = await Promise.all([
    getFendleContentIds(db, ids),
    getFendleRemovalFacts(db),
  ])
  return {
    members,
    fendles: fendles.map(({ id, name, parentId, pinnedAt }) => ({
      id,
      name,
      parentId,
      pinned: pinnedAt !== null,
      createdAt: facts.get(id)?.createdAt ?? null,
    })),
  }
}
