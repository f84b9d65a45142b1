import { chatApi } from '@fendles/app/base/api/chatApi'
import { sendUnlessUndone } from '@fendles/app/base/frame/sendUnlessUndone'
import { succeedsOrTells } from '@fendles/app/base/frame/succeedsOrTells'
import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { failure } from '@fendles/core/wording/failure'
import { useSyncExternalStore } from 'react'
import { refreshLibrarian } from '../../librarian/librarianReads'
import { EMPTY_DRAFT, fieldDraftOf } from '../composer/fieldDrafts'
import { refreshConversation } from './chatReads'

const NOT_DELETED = failure({ verb: 'delete', object: 'that chat', still: 'it’s still there' })

/** Conversations that the person has deleted, and that the server still lists. */
const leaving = createWatchedValue<ReadonlySet<string>>(new Set())

export function useLeavingThreads(): ReadonlySet<string> {
  return useSyncExternalStore(leaving.subscribe, leaving.get)
}

/** Takes a conversation out of every list, and offers the way back. */
export function deleteConversation(client: LibraryClient, threadId: string): void {
  const comeBack = () => leaving.set(new Set([...leaving.get()].filter((id) => id !== threadId)))
  leaving.set(new Set([...leaving.get(), threadId]))
  sendUnlessUndone({
    did: 'Chat deleted',
    undo: comeBack,
    async send() {
      await succeedsOrTells(deleteOnServer(client, threadId), NOT_DELETED)
      comeBack()
    },
  })
}

async function deleteOnServer(client: LibraryClient, threadId: string): Promise<void> {
  requireSameAccount(client)
  await chatApi.deleteThread(threadId)
  // Else it would be asked about at each sign-out, with no field left to see it in.
  fieldDraftOf(client, threadId).change(EMPTY_DRAFT)
  await Promise.all([refreshConversation(client, threadId), refreshLibrarian()])
}
