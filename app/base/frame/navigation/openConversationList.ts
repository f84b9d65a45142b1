import { openPage } from './openPage'

export function openConversationList(): void {
  openPage('/chat/history')
}
