import { chatApi } from '@fendles/app/base/api/chatApi'
import { TAB_QUERY_KEEP } from '@fendles/app/base/frame/tabs/tabQueries'
import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { queryClient } from '@fendles/app/base/library/queryClient'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { ThingId } from '@fendles/core/ids/recordId'
import { type QueryFilters, queryOptions } from '@tanstack/react-query'

const CHAT_KEY = 'chat'

/** All conversations that contain a question. */
export function chatThreadsQuery(client: LibraryClient) {
  return queryOptions({
    queryKey: [CHAT_KEY, client.userId, 'threads'],
    queryFn: () => checkAccount(client, chatApi.threads()).then(({ threads }) => threads),
    staleTime: 60_000,
    gcTime: TAB_QUERY_KEEP,
  })
}

/** Oldest first. */
export function chatMessagesQuery(client: LibraryClient, threadId: string) {
  return queryOptions({
    queryKey: [CHAT_KEY, client.userId, 'messages', threadId],
    queryFn: () =>
      checkAccount(client, chatApi.messages(threadId)).then(({ messages }) => messages),
    gcTime: TAB_QUERY_KEEP,
  })
}

export function chatThreadQuery(client: LibraryClient, threadId: string) {
  return queryOptions({
    queryKey: [CHAT_KEY, client.userId, 'thread', threadId],
    queryFn: () => checkAccount(client, chatApi.thread(threadId)).then(({ thread }) => thread),
    // Shows the title from the list immediately, even while offline.
    placeholderData: () =>
      queryClient
        .getQueryData(chatThreadsQuery(client).queryKey)
        ?.find((thread) => thread.id === threadId),
    gcTime: TAB_QUERY_KEEP,
  })
}

/** Null if there is no conversation about the recipe yet. */
export function recipeThreadQuery(client: LibraryClient, recipeId: ThingId) {
  return queryOptions({
    queryKey: [CHAT_KEY, client.userId, 'recipe', recipeId],
    queryFn: () =>
      checkAccount(client, chatApi.recipeThread(recipeId)).then(({ thread }) => thread),
    // Not cached, because another device may have created the conversation.
    gcTime: 0,
  })
}

/** Also reloads the list of conversations. */
export async function refreshConversation(client: LibraryClient, threadId: string): Promise<void> {
  const { userId } = client
  const ofConversation: QueryFilters = {
    predicate: ({ queryKey: [key, account, what, id] }) =>
      key === CHAT_KEY && account === userId && (what === 'threads' || id === threadId),
  }
  // Cancel running requests. Otherwise they would count as the reload, although their data may be outdated.
  await queryClient.cancelQueries(ofConversation)
  await queryClient.invalidateQueries(ofConversation)
}

async function checkAccount<Answer>(
  client: LibraryClient,
  request: Promise<Answer>,
): Promise<Answer> {
  const answer = await request
  requireSameAccount(client)
  return answer
}
