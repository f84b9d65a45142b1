import { useRead } from '@fendles/app/base/library/useRead'
import { libraryFactRead } from '@fendles/client/reads/libraryFactReads'
import { CHAT_QUEUE } from '@fendles/client/schema/unsentQuestions'
import { parseChatQueue, type QueuedChatMessage } from '@fendles/core/chat/sendQueue'

/** Questions that the server hasn't confirmed yet, from all conversations, oldest first. */
export function useWaitingQuestions(): QueuedChatMessage[] {
  return useRead(libraryFactRead(CHAT_QUEUE), ([queue]) => parseChatQueue(queue?.value)).data
}
