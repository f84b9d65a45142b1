import type { ChatDisplayMessage } from '@fendles/core/chat/displayMessage'
import { AssistantResponse } from '../answers/AssistantResponse'
import { UserBubble } from './UserBubble'

type Props = {
  message: ChatDisplayMessage
  /**
   * Everything the person has written in this conversation. Answers may only link to known addresses, such as those in
   * this text.
   */
  typedText: string
  onRetry?(): void
}

export function TurnView({ message, typedText, onRetry }: Props) {
  if (message.role === 'user') return <UserBubble message={message} />
  return <AssistantResponse message={message} typedText={typedText} onRetry={onRetry} />
}
