import type { ThingId } from '@fendles/core/ids/recordId'
import {
  chatMessagesResponseSchema,
  chatThreadResponseSchema,
  chatThreadsResponseSchema,
  recipeThreadResponseSchema,
} from '@fendles/core/wire/chat'
import { paths } from '@fendles/core/wire/paths'
import { z } from 'zod'
import { request } from './request'

/** Conversations are only stored on the server. Answers arrive through `chatStream`. */
export const chatApi = {
  /** Only conversations that contain a question. */
  threads: () => request(paths.chat.threads, chatThreadsResponseSchema),

  thread: (id: string) => request(paths.chat.thread(id), chatThreadResponseSchema),

  messages: (threadId: string) =>
    request(paths.chat.messages(threadId), chatMessagesResponseSchema),

  /** Returns the recipe's existing conversation if there is one. */
  makeThread: (recipeId?: ThingId) =>
    request(paths.chat.threads, chatThreadResponseSchema, {
      method: 'POST',
      body: JSON.stringify({ recipeId }),
    }),

  deleteThread: (id: string) => request(paths.chat.thread(id), z.unknown(), { method: 'DELETE' }),

  recipeThread: (recipeId: ThingId) =>
    request(paths.chat.recipeThread(recipeId), recipeThreadResponseSchema),
}
