import { useQueries } from '@tanstack/react-query'
import { queryClient } from '../library/queryClient'
import { useClient } from '../library/useClient'
import { fileThumbnail } from '../platform/fileThumbnail'
import { fileAddressQuery, type ShownFile } from './fileAddress'

/** "missing": there is nothing to draw of it. Undefined while that isn't known. */
export type Thumbnail = { data: string } | 'missing' | undefined

/** Small pictures of pictures and videos, in the order of the files. */
export function useThumbnails(files: readonly ShownFile[]): Thumbnail[] {
  const client = useClient()
  const drawn = useQueries({
    queries: files.map((file) => ({
      queryKey: ['fileThumbnail', file.id],
      queryFn: async () => {
        const address = await queryClient.fetchQuery(fileAddressQuery(client, file))
        return fileThumbnail(address, file.kind === 'video' ? 'video' : 'image')
      },
      enabled: file.kind === 'image' || file.kind === 'video',
      staleTime: Number.POSITIVE_INFINITY,
      networkMode: 'offlineFirst' as const,
      retry: false,
    })),
  })
  return drawn.map(({ data, isError }) => (data ? { data } : isError ? 'missing' : undefined))
}
