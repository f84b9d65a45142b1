import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { fendleTreeRead, getFendleRemovalFacts } from '@fendles/client/reads/fendleReads'
import { getFendleContentIds } from '@fendles/client/reads/filings'
import { readOnce } from '@fendles/client/reads/makeRead'
import {
  type FendleFacts,
  type OldFendlesEstimate,
  oldFendlesEstimate,
} from '@fendles/core/librarian/oldFendlesEstimate'
import type { LibrarianAct } from '@fendles/core/wire/librarian'
import { useQuery } from '@tanstack/react-query'
import { useMoment } from '../../base/dates/useMoment'
import { useClient } from '../../base/library/useClient'
import { LIBRARIAN_KEY } from '../../parts/librarian/librarianReads'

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
