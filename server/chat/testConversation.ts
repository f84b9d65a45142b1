import { newId } from '@fendles/core/ids/recordId'
import {
  type ChatMessage,
  type ChatQuestion,
  chatMessagesResponseSchema,
  chatThreadResponseSchema,
} from '@fendles/core/wire/chat'
import { type ChatStreamEvent, chatStreamEventSchema } from '@fendles/core/wire/chatStream'
import { paths } from '@fendles/core/wire/paths'
import type { SessionClient } from '../people/sessionClient'

export async function openTestConversation(
  person: Pick<SessionClient, 'ask'>,
  existingId?: string,
) {
  const id = existingId ?? (await newThread())

  async function newThread(): Promise<string> {
    const answer = await person.ask(paths.chat.threads, { method: 'POST', body: {} })
    return chatThreadResponseSchema.parse(await answer.json()).thread.id
  }

  async function messages(): Promise<ChatMessage[]> {
    const answer = await person.ask(paths.chat.messages(id))
    return chatMessagesResponseSchema.parse(await answer.json()).messages
  }

  return {
    id,
    messages,

    send(content: string, rest: Partial<ChatQuestion> = {}): Promise<Response> {
      const body = { content, clientRequestId: newId(), ...rest }
      return person.ask(paths.chat.messages(id), { method: 'POST', body })
    },

    resume: (turnId: string) => person.ask(paths.chat.turn(id, turnId)),
    stop: (turnId: string) => person.ask(paths.chat.stopTurn(id, turnId), { method: 'POST' }),

    async ask(content: string, rest: Partial<ChatQuestion> = {}): Promise<ChatMessage> {
      const clientRequestId = rest.clientRequestId ?? newId()
      await eventsIn(await this.send(content, { ...rest, clientRequestId }))
      const answer = (await messages()).find((message) => message.id === clientRequestId)
      if (!answer) throw new Error('There is no answer.')
      return answer
    },
  }
}

export async function eventsIn(stream: Response): Promise<ChatStreamEvent[]> {
  const text = await stream.text()
  return text
    .split('\n\n')
    .filter(Boolean)
    .map((event) => chatStreamEventSchema.parse(JSON.parse(event.replace('data: ', ''))))
}
