import { openPage } from './openPage'

/** Goes to the list of all conversations. */
export function openConversations(): void {
  openPage('/chat/history')
}
