import { openPage } from './openPage'

/** Opens the page for starting a conversation, with suggested questions. */
export function openNewChat(): void {
  openPage('/chat')
}
