import { chatApi } from '@fendles/app/base/api/chatApi'
import { appLog } from '@fendles/app/base/frame/appLog'
import { forgetMessages } from '@fendles/app/base/frame/appMessage'
import { sendUnlessUndone } from '@fendles/app/base/frame/sendUnlessUndone'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import type { UpkeepJob } from '@fendles/app/base/library/createPhoneRuntime'
import { writeFact } from '@fendles/app/base/library/libraryFacts'
import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { readLibraryFactsWithPrefix } from '@fendles/client/database/libraryFactTable'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { failure } from '@fendles/core/wording/failure'
import { useSyncExternalStore } from 'react'
import { refreshLibrarian } from '../../librarian/librarianReads'
import { EMPTY_DRAFT, fieldDraftOf } from '../composer/fieldDrafts'
import { refreshConversation } from './chatReads'

const NOT_DELETED = failure({ verb: 'delete', object: 'that chat', detail: 'it’s still there' })

/** Conversations that the person has deleted and that the server still lists. */
const beingDeleted = createObservableValue<ReadonlySet<string>>(new Set())
/** Unfinished deletions are stored under this prefix, in case the app closes. */
const DELETION_PREFIX = 'chat-leaving:'

export function useThreadsBeingDeleted(): ReadonlySet<string> {
  return useSyncExternalStore(beingDeleted.subscribe, beingDeleted.get)
}

const hide = (threadId: string) => beingDeleted.set(new Set([...beingDeleted.get(), threadId]))

function forget(client: LibraryClient, threadId: string): void {
  beingDeleted.set(new Set([...beingDeleted.get()].filter((id) => id !== threadId)))
  writeFact(DELETION_PREFIX + threadId, null, client).catch(report)
}

const report = (error: unknown) => appLog.error('chat.failed', { cause: String(error) })

export function deleteConversation(client: LibraryClient, threadId: string): void {
  const stopHiding = () => forget(client, threadId)
  hide(threadId)
  writeFact(DELETION_PREFIX + threadId, '1', client).catch(report)
  sendUnlessUndone({
    did: 'Chat deleted',
    undo: stopHiding,
    async send() {
      const request = () => deleteOnServer(client, threadId)
      // Tries again, because the server may have deleted the conversation although its response was lost.
      await succeedsOrShowsError(request().catch(request), NOT_DELETED)
      stopHiding()
    },
  })
}

/** Completes deletions that were interrupted when the app was closed. If this fails, the next start tries again. */
export const finishDeletingConversations: UpkeepJob = (client) => {
  void readLibraryFactsWithPrefix(client.db, DELETION_PREFIX)
    .then((kept) => {
      for (const name of kept.keys()) {
        const threadId = name.slice(DELETION_PREFIX.length)
        hide(threadId)
        deleteOnServer(client, threadId)
          .then(() => forget(client, threadId))
          .catch(report)
      }
    })
    .catch(report)
  // Called just before the library closes. Hides the last deletion's Undo button, because the
  // deletion is only sent once that button is gone.
  return forgetMessages
}

async function deleteOnServer(client: LibraryClient, threadId: string): Promise<void> {
  requireSameAccount(client)
  await chatApi.deleteThread(threadId)
  // Delete the unsent text too. Otherwise, signing out would warn about a text that can't be seen anywhere.
  fieldDraftOf(client, threadId).change(EMPTY_DRAFT)
  await Promise.all([refreshConversation(client, threadId), refreshLibrarian()])
}
