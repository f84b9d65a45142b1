import { queryClient } from '@fendles/app/base/library/queryClient'
import { fileThumbnail } from '@fendles/app/base/platform/files/fileThumbnail'
import { openRecipeNetwork } from '@fendles/app/parts/recipes/service/recipeNetwork'
import { copyFromServer } from '@fendles/client/files/copyFromServer'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { fileRead } from '@fendles/client/reads/files/noteFiles'
import { readOnce } from '@fendles/client/reads/makeRead'
import { attachmentPath } from '@fendles/core/files/filePaths'
import { queryOptions } from '@tanstack/react-query'
import type { StepClip } from './stepClip'

/**
 * The server's addresses expire after two hours. This limit is lower, so that a clip doesn't lose its address while it
 * plays.
 */
const MAX_ADDRESS_AGE_MS = 55 * 60_000

export function clipAddressQuery(client: LibraryClient, clip: StepClip) {
  return queryOptions({
    queryKey: ['clipAddress', clip.mediaId],
    queryFn: async () =>
      (await findOnDevice(client, clip)).localAddress ?? serverAddress(client, clip),
    staleTime: MAX_ADDRESS_AGE_MS,
    retry: false,
  })
}

const STILL_WIDTH = 720

export function clipStillQuery(client: LibraryClient, clip: StepClip) {
  const { mediaId, startSeconds: second } = clip
  return queryOptions({
    queryKey: ['clipStill', mediaId, second],
    queryFn: async () => {
      const address = await queryClient.fetchQuery(clipAddressQuery(client, clip))
      return fileThumbnail(address, { kind: 'video', width: STILL_WIDTH, second })
    },
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
  })
}

/** Downloads the video to where the files of its note are stored, so that it plays offline. */
export async function downloadClip(client: LibraryClient, clip: StepClip): Promise<void> {
  const { path, localAddress, byteSize } = await findOnDevice(client, clip)
  if (localAddress) return
  await copyFromServer(client.files, {
    path,
    url: await serverAddress(client, clip),
    byteSize,
  })
  await queryClient.invalidateQueries({ queryKey: clipAddressQuery(client, clip).queryKey })
}

/** `localAddress` is null if the video isn't downloaded. */
async function findOnDevice(client: LibraryClient, { mediaId }: StepClip) {
  const [file] = await readOnce(client.db, fileRead(mediaId))
  if (!file) throw new Error('The video is no longer in the library.')
  const path = attachmentPath(file)
  return {
    path,
    localAddress: await client.files.addressOf(path),
    byteSize: file.byteSize,
  }
}

async function serverAddress(client: LibraryClient, clip: StepClip): Promise<string> {
  const answer = await openRecipeNetwork(client).stepClip(clip)
  if (answer.status === 'ready') return answer.url
  throw new Error(`The server has no address for the clip: ${answer.status}`)
}
