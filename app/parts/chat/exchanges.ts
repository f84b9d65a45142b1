import type { ChatDisplayMessage } from '@fendles/core/chat/displayMessage'

type Exchange = { id: string; messages: ChatDisplayMessage[] }

/** Groups messages by question, newest first. */
export function exchangesOf(messages: readonly ChatDisplayMessage[]): Exchange[] {
  const exchanges: Exchange[] = []
  for (const message of messages) {
    const current = exchanges.at(-1)
    if (current && message.role === 'assistant') current.messages.push(message)
    else exchanges.push({ id: message.id, messages: [message] })
  }
  return exchanges.reverse()
}
