import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { replacePage } from '@fendles/app/base/frame/navigation/openPage'
import type { IncomingShare } from '@fendles/app/base/platform/share-sheet/incomingSharePort'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { failure } from '@fendles/core/wording/failure'
import { importShare } from './importShare'

/**
 * Puts shared content into a new note. If the same content has already been saved, opens the note with it instead and
 * resolves to false.
 */
export async function openShared(client: LibraryClient, share: IncomingShare): Promise<boolean> {
  const { savedAs, refusal } = await importShare(client, share)
  if (refusal) showMessage({ kind: 'failure', text: refusal })
  if (savedAs === null) return true
  showMessage({ kind: 'receipt', text: 'Already saved' })
  replacePage(`/note/${savedAs}`)
  return false
}

/** Returns true, so that the page still opens and the person can type what they wanted to share. */
export function showShareNotRead(error: unknown): true {
  appLog.error('share.read', { cause: String(error) })
  showMessage({ kind: 'failure', text: failure({ verb: 'read', object: 'what was shared' }) })
  return true
}
