import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { queryOptions, useQueries } from '@tanstack/react-query'
import { useEffect, useEffectEvent } from 'react'
import { queryClient } from '../../base/library/queryClient'
import { useClient } from '../../base/library/useClient'
import { fileThumbnail } from '../../base/platform/files/fileThumbnail'
import { type ShownFile, shownAddressQuery } from './fileAddress'
import { useIsConnected } from './useIsConnected'

/** "missing": it couldn't be loaded. Undefined while loading, and for files other than images and videos. */
export type Thumbnail = { data: string } | 'missing' | undefined

/** The largest width of a tile, on high-resolution phones. */
const TILE_WIDTH = 480

/** A thumbnail of an image or video, as a "data:" URL. */
export function thumbnailQuery(client: LibraryClient, file: ShownFile, width = TILE_WIDTH) {
  return queryOptions({
    queryKey: ['fileThumbnail', file.id, width],
    queryFn: async () => {
      const address = await queryClient.fetchQuery(shownAddressQuery(client, file))
      return fileThumbnail(address, { kind: file.kind === 'video' ? 'video' : 'image', width })
    },
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
  })
}

export function useThumbnails(files: readonly ShownFile[]): Thumbnail[] {
  const client = useClient()
  const results = useQueries({
    queries: files.map((file) => ({
      ...thumbnailQuery(client, file),
      enabled: file.kind === 'image' || file.kind === 'video',
    })),
  })
  const isConnected = useIsConnected()
  const retryFailed = useEffectEvent(() => {
    for (const { isError, refetch } of results) if (isError) void refetch()
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: tries again when the server can be reached
  useEffect(() => retryFailed(), [isConnected])
  return results.map(({ data, isError }) => (data ? { data } : isError ? 'missing' : undefined))
}
