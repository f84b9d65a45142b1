import { openPage } from './openPage'

export function openConversations(): void {
  openPage('/chat/history')
}
