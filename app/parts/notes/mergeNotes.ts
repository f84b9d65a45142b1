import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { acceptMerge, MergeGoneError, undoMerge } from '@fendles/client/writes/notes/noteMerges'
import { failure } from '@fendles/core/wording/failure'
import { showMessage } from '../../base/frame/appMessage'
import type { RefreshResult } from '../../base/library/refreshClient'
import { sentAndDownloaded } from '../../base/library/sentAndDownloaded'
import { network } from '../../base/platform/network'

/** The server puts the notes together, so it has to have the latest words of both. */
export async function mergeNotes(client: LibraryClient, mergeId: string): Promise<void> {
  const { kind } = await sentAndDownloaded(client)
  if (kind !== 'updated') throw new NotInStepError(kind)
  await client.write(acceptMerge, mergeId)
}

/** Takes them apart again. */
export async function partNotes(client: LibraryClient, mergeId: string): Promise<void> {
  await client.write(undoMerge, mergeId)
  if (!network.isOnline()) showMessage({ kind: 'receipt', text: APART_LATER })
}

const APART_LATER = 'They come apart once you’re online'

class NotInStepError extends Error {
  override name = 'NotInStepError'

  constructor(readonly why: Exclude<RefreshResult['kind'], 'updated'>) {
    super(`The server doesn't have the notes as they are here: ${why}.`)
  }
}

const WHY_NOT_IN_STEP = {
  offline: 'you’re offline',
  not_answering: 'the server doesn’t answer',
  unsent_left: 'your latest changes are still on their way',
}

export function mergeFailure(error: unknown): string {
  const wording = { verb: 'merge', object: 'these notes' }
  if (error instanceof NotInStepError) {
    return failure({ ...wording, still: WHY_NOT_IN_STEP[error.why] })
  }
  if (error instanceof MergeGoneError) {
    return failure({ ...wording, still: 'the suggestion is gone' })
  }
  return failure(wording)
}
