import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { ImportBatch } from '@fendles/core/wire/imports'
import { queryOptions, useQuery } from '@tanstack/react-query'
import { useIsFocused } from 'expo-router'
import { requireSameAccount } from '../../base/library/phoneClient'
import { queryClient } from '../../base/library/queryClient'
import { useClient } from '../../base/library/useClient'
import { useReloadAfterSync } from '../../base/library/useReloadAfterSync'
import { readSteadyClock } from '../../base/platform/clock/steadyClock'
import { importApi } from './importApi'
import type { LatestImport } from './pairing'

const IMPORTS_KEY = 'imports'
/** Not under `IMPORTS_KEY`, because each request returns another code, and the person may be typing the one shown. */
const CODE_KEY = 'import-code'
/** For the progress. The end is noticed at once, by `useReloadAfterSync`. */
const POLL_MS = 2000

/** Imports that are ready for review or in progress. */
export function useOpenImports(): ImportBatch[] {
  const client = useClient()
  useReloadAfterSync(IMPORTS_KEY)
  const { data = [] } = useQuery({
    queryKey: [IMPORTS_KEY, client.userId, 'open'],
    queryFn: async () => {
      const batches = await importApi.listOpen()
      requireSameAccount(client)
      return batches
    },
    staleTime: 0,
    refetchInterval: ({ state: { data } }) => (data?.some(isUnderWay) ? POLL_MS : false),
    subscribed: useIsFocused(),
  })
  return data
}

export function isUnderWay({ status }: ImportBatch): boolean {
  return status === 'committing'
}

export function latestImportQuery(client: LibraryClient) {
  return queryOptions({
    queryKey: [IMPORTS_KEY, client.userId, 'latest'],
    queryFn: async (): Promise<LatestImport> => {
      const askedAt = readSteadyClock().milliseconds
      const batch = await importApi.latest()
      requireSameAccount(client)
      return { batch, askedAt }
    },
    staleTime: 0,
  })
}

/** Reads a batch repeatedly until its status is one of `ends`. */
export function useImportBatch(id: string, ends: readonly ImportBatch['status'][]) {
  const client = useClient()
  useReloadAfterSync(IMPORTS_KEY)
  return useQuery({
    queryKey: batchKey(client, id),
    queryFn: async () => {
      const answer = await importApi.read(id)
      requireSameAccount(client)
      return answer
    },
    staleTime: 0,
    refetchInterval: ({ state: { data } }) =>
      data && ends.includes(data.batch.status) ? false : POLL_MS,
  })
}

export function readBatchAgain(client: LibraryClient, id: string): Promise<void> {
  return queryClient.invalidateQueries({ queryKey: batchKey(client, id) })
}

const batchKey = ({ userId }: LibraryClient, id: string) => [IMPORTS_KEY, userId, 'batch', id]

/**
 * Requests a code for uploading notes to this library, a new one for each `attempt`. Codes aren't cached, so that an
 * expired one is never shown again.
 */
export function codeQuery(client: LibraryClient, attempt: number) {
  return queryOptions({
    queryKey: [CODE_KEY, client.userId, attempt],
    queryFn: async () => {
      const code = await importApi.makeCode()
      requireSameAccount(client)
      return { ...code, answeredAt: readSteadyClock().milliseconds }
    },
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    retry: false,
  })
}
