import { openPage } from './openPage'

export function openConversation(threadId: string): void {
  openPage({ pathname: '/chat/[threadId]', params: { threadId } })
}
