import { openPage } from './openPage'

/** Goes to the page that begins a conversation, with what one could ask. */
export function openNewChat(): void {
  openPage('/chat')
}
