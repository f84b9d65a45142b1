import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { fendleTreeRead } from '@fendles/client/reads/fendles/fendleTree'
import { getFendleContentIds } from '@fendles/client/reads/fendles/filings'
import { readOnce } from '@fendles/client/reads/makeRead'
import {
  type OldFendlesEstimate,
  oldFendlesEstimate,
} from '@fendles/core/librarian/oldFendlesEstimate'
import { textField } from '@fendles/core/librarian/payloadFields'
import { planState } from '@fendles/core/librarian/planState'
import { buildPlanTree } from '@fendles/core/librarian/planTree'
import { isRemovalAct } from '@fendles/core/librarian/shapeActs'
import type { LibrarianAct } from '@fendles/core/wire/librarian'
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
  const { data: plan, isError, refetch } = useChangeSet(changeSetId)
  const { data: runs = [] } = useLatestRuns()
  const applying = useApplying(changeSetId)
  const { data: fendles, ...tree } = useFendleTree()
  // Wait for the existing fendles. Without them, new ones would first be shown at the wrong place.
  const detail = tree.isFetched || tree.isError ? plan : undefined
  const actions = detail?.actions ?? NO_ACTS
  return {
    actions,
    state: planState({ detail, detailFailed: isError, runs, applying }),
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
    queryFn: () => readFendles(client),
    gcTime: 0,
  })
  if (!facts) return isError ? null : 'pending'
  // Which fendles are removed is up to the server, because it also knows who else can see them.
  const removals = actions.filter(isRemovalAct)
  const removedIds = new Set(removals.map(({ payload }) => textField(payload, 'categoryId')))
  const fendles = facts.fendles.map((one) => ({ ...one, stays: !removedIds.has(one.id) }))
  return oldFendlesEstimate(actions, { ...facts, fendles }, now)
}

async function readFendles({ db }: LibraryClient) {
  const fendles = await readOnce(db, fendleTreeRead())
  const members = await getFendleContentIds(
    db,
    fendles.map(({ id }) => id),
  )
  return { fendles, members }
}
