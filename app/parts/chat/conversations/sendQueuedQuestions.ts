import { openChatSseStream } from '@fendles/app/base/api/chatStream'
import { request } from '@fendles/app/base/api/request'
import { appLog } from '@fendles/app/base/frame/appLog'
import type { UpkeepJob } from '@fendles/app/base/library/createPhoneRuntime'
import { network } from '@fendles/app/base/platform/network'
import { usageEvents } from '@fendles/app/base/reports/usageEvents'
import { type Conversations, createConversations } from '@fendles/client/chat/createConversations'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { withTimeLimit } from '@fendles/client/sync/withTimeLimit'
import { paths } from '@fendles/core/wire/paths'
import { AppState } from 'react-native'
import { z } from 'zod'
import { refreshConversation } from './chatReads'

/** Unsent notes are uploaded before a question, but the question waits no longer than this. */
const SEND_NOTES_TIMEOUT_MS = 4000

const conversationsByLibrary = new WeakMap<LibraryClient, Conversations>()

export function conversationsOf(client: LibraryClient): Conversations {
  const existing = conversationsByLibrary.get(client)
  if (existing) return existing
  if (client.userId === null) throw new Error('Nobody is signed in to this library.')
  const conversations = createConversations({
    userId: client.userId,
    db: client.db,
    network,
    streams: {
      open: (threadId, question, listening) =>
        openChatSseStream(paths.chat.messages(threadId), {
          ...listening,
          method: 'POST',
          body: JSON.stringify(question),
        }),
      resume: (threadId, turnId, listening) =>
        openChatSseStream(paths.chat.turn(threadId, turnId), { ...listening, method: 'GET' }),
      stop: (threadId, turnId) =>
        request(paths.chat.stopTurn(threadId, turnId), z.unknown(), { method: 'POST' }),
    },
    sendWritten: () => sendUnsentNotes(client),
    onNews: (threadId) => void refreshConversation(client, threadId),
    onReport({ outcome, firstTextMs, totalMs }) {
      const total = { total_ms: totalMs, first_text_ms: firstTextMs ?? -1 }
      usageEvents.track('chat_answered', { ...total, outcome })
      const reason = outcome === 'offline' ? 'network' : 'stream'
      if (outcome === 'offline' || outcome === 'error') {
        usageEvents.track('error_shown', { where: 'chat', reason })
      }
    },
    onError: (context, error) => appLog.error('chat.failed', { context, cause: String(error) }),
  })
  conversationsByLibrary.set(client, conversations)
  return conversations
}

export const sendQueuedQuestions: UpkeepJob = (client) => {
  const conversations = conversationsOf(client)
  const report = (error: unknown) => appLog.error('chat.failed', { cause: String(error) })
  conversations.start().catch(report)
  const appStateListener = AppState.addEventListener('change', (state) => {
    if (state === 'active') conversations.wake()
  })
  return () => {
    appStateListener.remove()
    conversations.stopAll().catch(report)
  }
}

/** Doesn't wait for files, so that people can ask about a note while its pictures are uploading. */
async function sendUnsentNotes(client: LibraryClient): Promise<void> {
  const { getSnapshot, subscribe } = client.status
  const areSent = () => {
    // `bulk` counts the changes of bulk writes, which have a queue of their own.
    const { changes, bulk, noteTexts } = getSnapshot().unsent
    return changes + bulk + noteTexts === 0
  }
  if (areSent()) return
  let unsubscribe = () => {}
  const whenSent = new Promise<void>((resolve) => {
    unsubscribe = subscribe(() => areSent() && resolve())
  })
  const timeoutError = () => new Error('Sending the notes took too long.')
  await withTimeLimit({ ms: SEND_NOTES_TIMEOUT_MS, timeoutError }, () =>
    Promise.race([whenSent, client.send()]),
  ).catch(() => {})
  unsubscribe()
}
