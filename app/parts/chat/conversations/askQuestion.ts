import { showMessage } from '@fendles/app/base/frame/appMessage'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { queryClient } from '@fendles/app/base/library/queryClient'
import { aiConsentInCache } from '@fendles/app/base/person/aiConsent'
import { showAiOffMessage } from '@fendles/app/base/person/aiOffMessage'
import { meQuery } from '@fendles/app/base/person/personRecord'
import type { NewQuestion } from '@fendles/client/chat/createConversations'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { CHAT_AI_OFF_NOTICE } from '@fendles/core/chat/answerView'
import { failure } from '@fendles/core/wording/failure'
import { onlineManager } from '@tanstack/react-query'
import { conversationsOf } from './sendQueuedQuestions'

const NOT_KEPT = failure({ verb: 'save', object: 'that message', detail: 'still in the field' })
const NOT_SENT = failure({ verb: 'send', object: 'that message', detail: 'still in the field' })
const CONVERSATION_GONE = failure({
  verb: 'send',
  object: 'that message',
  detail: 'this conversation was deleted',
})
const FILE_NEEDS_NETWORK = failure({
  verb: 'send',
  object: 'that message',
  detail: 'its file needs a connection',
})

/** Returns false and tells the person if AI processing is off. */
export async function ensureAiIsOn(): Promise<boolean> {
  if (aiConsentInCache() === 'off' && onlineManager.isOnline()) {
    // Another device may have just turned AI on.
    await queryClient.refetchQueries({ queryKey: meQuery.queryKey })
  }
  const isOff = aiConsentInCache() === 'off'
  if (isOff) showAiOffMessage(CHAT_AI_OFF_NOTICE)
  return !isOff
}

/** Returns whether the text field may be cleared. */
export async function askQuestion(
  client: LibraryClient,
  threadId: string,
  question: NewQuestion,
): Promise<boolean> {
  if (!(await ensureAiIsOn())) return false
  const conversations = conversationsOf(client)
  if (!question.attachment) {
    return succeedsOrShowsError(conversations.ask(threadId, question), NOT_KEPT)
  }
  const outcome = await conversations.askWithFile(threadId, question)
  if (outcome.ok) return true
  if (outcome.reason === 'ai_off') showAiOffMessage(CHAT_AI_OFF_NOTICE)
  else if (outcome.reason === 'thread_gone') {
    // Don't reload the conversation: its page would then hide the text field with the question.
    showMessage({ kind: 'failure', text: CONVERSATION_GONE })
  } else if (outcome.reason !== 'stopped') {
    const text = outcome.failure?.kind === 'network' ? FILE_NEEDS_NETWORK : NOT_SENT
    showMessage({ kind: 'failure', text })
  }
  return false
}
