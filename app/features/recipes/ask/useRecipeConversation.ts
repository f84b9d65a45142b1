import { appLog } from '@fendles/app/base/frame/appLog'
import { writeFact } from '@fendles/app/base/library/libraryFacts'
import { useClient } from '@fendles/app/base/library/useClient'
import { fieldDraftOf } from '@fendles/app/parts/chat/composer/fieldDrafts'
import { recipeThreadQuery } from '@fendles/app/parts/chat/conversations/chatReads'
import { useConversation } from '@fendles/app/parts/chat/conversations/useConversation'
import { useStartConversation } from '@fendles/app/parts/chat/conversations/useStartConversation'
import type { NewQuestion } from '@fendles/client/chat/createConversations'
import { RECIPE_QUESTION_PREFIX } from '@fendles/client/schema/unsentQuestions'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { ChatRecipeView } from '@fendles/core/wire/chat'
import { useQuery } from '@tanstack/react-query'
import { useEffect, useState } from 'react'

/** The key under which the text in the question field is stored. */
export const recipeFieldKey = (recipeId: ThingId) => `recipe:${recipeId}`

/** Each recipe has one conversation, which is created with the first question. */
export function useRecipeConversation(recipeId: ThingId, recipeView: ChatRecipeView) {
  const client = useClient()
  const { data: existing } = useQuery(recipeThreadQuery(client, recipeId))
  const [startedId, setStartedId] = useState<string | null>(null)
  const threadId = startedId ?? existing?.id ?? null
  const conversation = useConversation(threadId, { recipeView })
  const { start, isStarting } = useStartConversation(recipeId)
  useForgetFirstQuestion(recipeId)

  /**
   * Asks the first question, which creates the conversation. Questions can't be queued without a conversation, so the
   * text is stored separately in case the app is closed.
   */
  async function begin(question: NewQuestion): Promise<boolean> {
    const fact = RECIPE_QUESTION_PREFIX + recipeId
    await writeFact(fact, question.content, client).catch(report)
    const createdId = await start({ ...question, recipeView })
    if (createdId === null) return false
    setStartedId(createdId)
    writeFact(fact, null, client).catch(report)
    return true
  }

  return {
    conversation,
    hasBegun: threadId !== null,
    isStarting,
    ask: threadId === null ? begin : conversation.ask,
  }
}

/** Forgets the stored first question once its text was sent or deleted. */
function useForgetFirstQuestion(recipeId: ThingId): void {
  const client = useClient()
  useEffect(() => {
    const field = fieldDraftOf(client, recipeFieldKey(recipeId))
    return field.subscribe(() => {
      if (field.get().text !== '') return
      writeFact(RECIPE_QUESTION_PREFIX + recipeId, null, client).catch(report)
    })
  }, [client, recipeId])
}

function report(error: unknown): void {
  appLog.error('chat.failed', { context: 'keeping a question', cause: String(error) })
}
