import { chatApi } from '@fendles/app/base/api/chatApi'
import { TAB_QUERY_KEEP } from '@fendles/app/base/frame/tabs/tabQueries'
import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { queryClient } from '@fendles/app/base/library/queryClient'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { ThingId } from '@fendles/core/ids/recordId'
import { type QueryFilters, queryOptions } from '@tanstack/react-query'

const CHAT_KEY = 'chat'

/** All conversations that have a question. */
export function chatThreadsQuery(client: LibraryClient) {
  return queryOptions({
    queryKey: [CHAT_KEY, client.userId, 'threads'],
    queryFn: () => ofAccount(client, chatApi.threads()).then(({ threads }) => threads),
    staleTime: 60_000,
    gcTime: TAB_QUERY_KEEP,
  })
}

/** What the server has of one conversation, oldest first. */
export function chatMessagesQuery(client: LibraryClient, threadId: string) {
  return queryOptions({
    queryKey: [CHAT_KEY, client.userId, 'messages', threadId],
    queryFn: () => ofAccount(client, chatApi.messages(threadId)).then(({ messages }) => messages),
    gcTime: TAB_QUERY_KEEP,
  })
}

export function chatThreadQuery(client: LibraryClient, threadId: string) {
  return queryOptions({
    queryKey: [CHAT_KEY, client.userId, 'thread', threadId],
    queryFn: () => ofAccount(client, chatApi.thread(threadId)).then(({ thread }) => thread),
    // Whoever comes from the list sees the title at once, also without a network.
    placeholderData: () =>
      queryClient
        .getQueryData(chatThreadsQuery(client).queryKey)
        ?.find((thread) => thread.id === threadId),
    gcTime: TAB_QUERY_KEEP,
  })
}

/** The one conversation of a recipe; null while nobody has asked about it. */
export function recipeThreadQuery(client: LibraryClient, recipeId: ThingId) {
  return queryOptions({
    queryKey: [CHAT_KEY, client.userId, 'recipe', recipeId],
    queryFn: () => ofAccount(client, chatApi.recipeThread(recipeId)).then(({ thread }) => thread),
    // Another device may have begun it since.
    gcTime: 0,
  })
}

/** After an answer, its conversation is asked for anew, and so is its place in the list. */
export async function refreshConversation(client: LibraryClient, threadId: string): Promise<void> {
  const { userId } = client
  const ofConversation: QueryFilters = {
    predicate: ({ queryKey: [key, account, what, id] }) =>
      key === CHAT_KEY && account === userId && (what === 'threads' || id === threadId),
  }
  // A first read that is still on its way would count as the new one, without the answer.
  await queryClient.cancelQueries(ofConversation)
  await queryClient.invalidateQueries(ofConversation)
}

async function ofAccount<Answer>(client: LibraryClient, asked: Promise<Answer>): Promise<Answer> {
  const answer = await asked
  requireSameAccount(client)
  return answer
}
