import type { ChatDisplayMessage } from '@fendles/core/chat/displayMessage'
import { AssistantResponse } from '../answers/AssistantResponse'
import { UserBubble } from './UserBubble'

type Props = {
  message: ChatDisplayMessage
  /** Everything the person has written in this conversation, because answers may link to addresses in it. */
  typedText: string
  onRetry?(): void
}

export function TurnView({ message, typedText, onRetry }: Props) {
  if (message.role === 'user') return <UserBubble message={message} />
  return <AssistantResponse message={message} typedText={typedText} onRetry={onRetry} />
}
