import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import type { IncomingShare } from '@fendles/app/base/platform/share-sheet/incomingSharePort'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { importShare } from './importShare'

/** Puts shared content into a new note. If the same content has already been saved, resolves to that note's id. */
export async function openShared(
  client: LibraryClient,
  share: IncomingShare,
): Promise<NoteId | null> {
  const { savedAs, refusal } = await importShare(client, share)
  if (refusal) showMessage({ kind: 'failure', text: refusal })
  if (savedAs) showMessage({ kind: 'receipt', text: 'Already saved' })
  return savedAs
}

/** Returns null, so that the page still opens and the person can type what they wanted to share. */
export function showShareNotRead(error: unknown): null {
  appLog.error('share.read', { cause: String(error) })
  showMessage({ kind: 'failure', text: failure({ verb: 'read', object: 'what was shared' }) })
  return null
}
