import { isAiConsentRequired } from '@fendles/app/base/api/aiConsent'
import { chatApi } from '@fendles/app/base/api/chatApi'
import { failureWording } from '@fendles/app/base/api/failureWording'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { useClient } from '@fendles/app/base/library/useClient'
import { showAiOffMessage } from '@fendles/app/base/person/aiOffMessage'
import type { NewQuestion } from '@fendles/client/chat/createConversations'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { CHAT_AI_OFF_NOTICE } from '@fendles/core/chat/answerView'
import type { ThingId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { useState } from 'react'
import { askQuestion, ensureAiIsOn } from './askQuestion'
import { conversationsOf } from './sendQueuedQuestions'

const NOT_STARTED = {
  offline: failure({ verb: 'start', object: 'that chat', detail: 'it needs a connection' }),
  otherwise: failure({ verb: 'start', object: 'that chat', detail: 'your message was not sent' }),
}

/** With `recipeId`, continues that recipe's conversation if another device has started it. */
export function useStartConversation(recipeId?: ThingId) {
  const client = useClient()
  const [isStarting, setIsStarting] = useState(false)

  /** Returns the id of the conversation. Null if the question couldn't be sent and should stay in the text field. */
  async function start(question: NewQuestion): Promise<string | null> {
    if (isStarting || !(await ensureAiIsOn())) return null
    setIsStarting(true)
    const threadId = await startWith(client, question, recipeId)
    setIsStarting(false)
    return threadId
  }
  return { start, isStarting }
}

async function startWith(
  client: LibraryClient,
  question: NewQuestion,
  recipeId: ThingId | undefined,
): Promise<string | null> {
  try {
    // If sending a question with a file failed, the server may still have received it. Retry in the
    // same conversation, where the server recognizes the question and doesn't answer it twice.
    const earlierId = conversationsOf(client).threadOfFile(question.attachment)
    const threadId = earlierId ?? (await chatApi.makeThread(recipeId)).thread.id
    return (await askQuestion(client, threadId, question)) ? threadId : null
  } catch (error) {
    // AI may have been turned off on another device.
    if (isAiConsentRequired(error)) showAiOffMessage(CHAT_AI_OFF_NOTICE)
    else showMessage({ kind: 'failure', text: failureWording(error, NOT_STARTED) })
    return null
  }
}
