import type { ChatDisplayMessage } from '@fendles/core/chat/displayMessage'
import { AssistantResponse } from '../answers/AssistantResponse'
import { UserBubble } from './UserBubble'

type Props = {
  message: ChatDisplayMessage
  /** All that the person wrote in this conversation: an answer may link to addresses in it. */
  written: string
  /** Asks again for an answer that failed or was stopped. */
  onRetry?(): void
}

/** One question, or one answer. */
export function TurnView({ message, written, onRetry }: Props) {
  if (message.role === 'user') return <UserBubble message={message} />
  return <AssistantResponse message={message} written={written} onRetry={onRetry} />
}
