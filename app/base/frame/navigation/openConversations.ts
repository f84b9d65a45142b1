import { openPage } from './openPage'

/** Opens the list of all conversations. */
export function openConversations(): void {
  openPage('/chat/history')
}
