import { TAB_QUERY_KEEP, useTabSubscribed } from '@fendles/app/base/frame/tabs/tabQueries'
import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { queryClient } from '@fendles/app/base/library/queryClient'
import { useClient } from '@fendles/app/base/library/useClient'
import { useReloadAfterSync } from '@fendles/app/base/library/useReloadAfterSync'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { AgentRun } from '@fendles/core/wire/agentRuns'
import { queryOptions, useQuery } from '@tanstack/react-query'
import { LIBRARIAN_KEY } from '../librarianReads'
import { agentRunsApi } from './agentRunsApi'
import { isAtWork } from './isAtWork'

const RELOAD_INTERVAL_MS = 3000
const RUNS = 'runs'

export function useLatestRuns() {
  useReloadAfterSync(LIBRARIAN_KEY)
  return useQuery({ ...latestRunsQuery(useClient()), subscribed: useTabSubscribed() })
}

function latestRunsQuery(client: LibraryClient) {
  const queryKey = [LIBRARIAN_KEY, client.userId, RUNS]
  return queryOptions({
    queryKey,
    queryFn: async () => {
      const { runs } = await agentRunsApi.list()
      requireSameAccount(client)
      const before = queryClient.getQueryData<AgentRun[]>(queryKey)
      // A short run can begin and end between two requests.
      const finished = new Set(before?.filter((run) => !isAtWork(run)).map(({ id }) => id))
      if (before && runs.some((run) => !isAtWork(run) && !finished.has(run.id))) {
        await refreshOthers()
      }
      return runs
    },
    refetchInterval: ({ state }) => (state.data?.some(isAtWork) ? RELOAD_INTERVAL_MS : false),
    gcTime: TAB_QUERY_KEEP,
  })
}

/** Reloads suggestions and changes. The run only counts as finished afterwards, so that its result shows at once. */
function refreshOthers(): Promise<void> {
  return queryClient.invalidateQueries({
    queryKey: [LIBRARIAN_KEY],
    predicate: ({ queryKey }) => queryKey[2] !== RUNS,
  })
}
