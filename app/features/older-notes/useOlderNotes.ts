import { type OlderNotesRun, olderNotesRunSchema } from '@fendles/core/wire/olderNotes'
import { paths } from '@fendles/core/wire/paths'
import { queryOptions, useMutation, useQuery } from '@tanstack/react-query'
import { ApiError } from '../../base/api/ApiError'
import { isAiConsentRequired } from '../../base/api/aiConsent'
import { request } from '../../base/api/request'
import { showMessage } from '../../base/frame/appMessage'
import { requireSameAccount } from '../../base/library/phoneClient'
import { queryClient } from '../../base/library/queryClient'
import { useClient } from '../../base/library/useClient'
import { useReloadAfterSync } from '../../base/library/useReloadAfterSync'
import { showAiOffMessage } from '../../base/person/aiOffMessage'
import { olderNotesView, shouldFollowRun } from './olderNotesView'
import { OLDER_NOTES_WORDING as wording } from './olderNotesWording'

const OLDER_NOTES_KEY = 'older-notes'
/** For the progress. The end is noticed at once, by `useReloadAfterSync`. */
const POLL_MS = 2000

/** The progress of reading the links in older notes. */
export function useOlderNotes() {
  const client = useClient()
  useReloadAfterSync(OLDER_NOTES_KEY)
  const latest = queryOptions({
    queryKey: [OLDER_NOTES_KEY, client.userId],
    queryFn: async () => {
      const run = await olderNotesApi.latest()
      requireSameAccount(client)
      return run
    },
    refetchInterval: ({ state: { data } }) =>
      data !== undefined && shouldFollowRun(olderNotesView(data)) ? POLL_MS : false,
  })
  const { data: run, isError, refetch } = useQuery(latest)
  const runBefore = () => queryClient.getQueryData(latest.queryKey)
  const reload = () => queryClient.invalidateQueries(latest)
  const starting = useMutation({
    mutationFn: olderNotesApi.start,
    onMutate: runBefore,
    onError: async (error, _, before) => {
      if (!(await hasRunChanged(before))) tellNotStarted(error)
    },
    onSettled: reload,
  })
  const answering = useMutation({
    mutationFn: olderNotesApi.answer,
    onMutate: runBefore,
    onError: async (_error, _answer, before) => {
      if (await hasRunChanged(before)) return
      showMessage({ kind: 'failure', text: wording.couldNotAnswer })
    },
    onSettled: reload,
  })
  return {
    view: run === undefined ? null : olderNotesView(run),
    isError,
    refetch,
    isAsking: starting.isPending || answering.isPending,
    start: () => starting.mutate(),
    answer: answering.mutate,
  }
}

/** True if the server received a request whose response was lost, or if another device has started a run. */
async function hasRunChanged(before: OlderNotesRun | null | undefined): Promise<boolean> {
  const now = await olderNotesApi.latest().catch(() => before)
  return now?.id !== before?.id || now?.status !== before?.status
}

function tellNotStarted(error: Error): void {
  if (isAiConsentRequired(error)) {
    showAiOffMessage()
    return
  }
  const isRefused = error instanceof ApiError && error.kind === 'http'
  showMessage({ kind: 'failure', text: isRefused ? wording.cannotRun : wording.couldNotStart })
}

/** Asks the server to read links that it has never read, such as those in imported notes. */
const olderNotesApi = {
  latest: () => request(paths.me.latestMediaBackfill, olderNotesRunSchema.nullable()),

  start: () => request(paths.me.mediaBackfills, olderNotesRunSchema, { method: 'POST' }),

  /** Answers whether to go on, after the server has estimated the cost. */
  answer: ({ id, goAhead }: { id: string; goAhead: boolean }) =>
    request(paths.me.mediaBackfillAnswer(id), olderNotesRunSchema, {
      method: 'POST',
      body: JSON.stringify({ goAhead }),
    }),
}
